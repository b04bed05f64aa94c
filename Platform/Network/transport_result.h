// transport_result.h
// How an exchange with a server ended. An HTTP error status is an answer like any other: it comes with `ok`.
#pragma once

enum class TransportResult {
    ok,
    connection_failed,
    tls_failed,
    // The body, as announced, received or unpacked.
    too_large,
    // A content coding that nobody asked for, or damaged gzip.
    bad_encoding,
    redirected,
    timed_out,
    // The connection ended before the announced length was reached.
    length_mismatch,
    // The player's disk is full or not writable.
    cannot_write,
};
