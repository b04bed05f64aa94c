/*
 * Encodes two channels of samples into the bytes of an Ogg Vorbis stream, all in memory. The
 * function at the end picks channel count and quality and runs a fresh encoder once: samples go to
 * libvorbis in pieces, finished packets enter one Ogg stream, and its pages are appended to a
 * string. The library states are set up in order, since each builds on an earlier one.
 */
#include "Tools/Art/Brushes/sound/ogg.h"

#include <vorbis/vorbisenc.h>

#include <algorithm>

#include "Tools/Art/materials.h"

namespace sound {

namespace {

class Encoder {
public:
    Encoder(int channels, float quality) {
        vorbis_info_init(&_info);
        if (vorbis_encode_init_vbr(&_info, channels, RATE, quality) != 0)
            throw Fault("the sound can't be written");
        vorbis_comment_init(&_comment);
        vorbis_analysis_init(&_state, &_info);
        vorbis_block_init(&_state, &_block);
        ogg_stream_init(&_stream, 1);
    }
    // Cleared in reverse order, because the block refers to the analysis state and that one to the
    // info.
    ~Encoder() {
        ogg_stream_clear(&_stream);
        vorbis_block_clear(&_block);
        vorbis_dsp_clear(&_state);
        vorbis_comment_clear(&_comment);
        vorbis_info_clear(&_info);
    }
    Encoder(const Encoder&) = delete;
    Encoder& operator=(const Encoder&) = delete;

    std::string encoded(const Track& track) {
        ogg_packet head, comment, code;
        vorbis_analysis_headerout(&_state, &_comment, &head, &comment, &code);
        for (ogg_packet* packet : {&head, &comment, &code})
            ogg_stream_packetin(&_stream, packet);
        // A flush ends the page with the headers early, since Vorbis wants audio to begin on a
        // fresh one.
        _take_pages(ogg_stream_flush);
        constexpr size_t PIECE = 4096;
        for (size_t from = 0; from < track[0].size(); from += PIECE) {
            const size_t count = std::min(PIECE, track[0].size() - from);
            // Room is asked for a full piece, but only what was filled is reported: 5000 samples
            // go in as 4096 and 904.
            float** room = vorbis_analysis_buffer(&_state, PIECE);
            for (size_t channel = 0; channel < static_cast<size_t>(_info.channels); channel++)
                std::copy_n(&track[channel][from], count, room[channel]);
            vorbis_analysis_wrote(&_state, static_cast<int>(count));
            _take_packets();
        }
        // Zero samples mark the end of the sound; without this the last packets would never come
        // out.
        vorbis_analysis_wrote(&_state, 0);
        _take_packets();
        // The bytes are moved out, so an encoder serves one call.
        return std::move(_bytes);
    }

private:
    void _take_packets() {
        while (vorbis_analysis_blockout(&_state, &_block) == 1) {
            vorbis_analysis(&_block, nullptr);
            vorbis_bitrate_addblock(&_block);
            for (ogg_packet packet; vorbis_bitrate_flushpacket(&_state, &packet);) {
                ogg_stream_packetin(&_stream, &packet);
                _take_pages(ogg_stream_pageout);
            }
        }
    }
    void _take_pages(int (*next)(ogg_stream_state*, ogg_page*)) {
        for (ogg_page page; next(&_stream, &page) != 0;) {
            _bytes.append(reinterpret_cast<const char*>(page.header), static_cast<size_t>(page.header_len));
            _bytes.append(reinterpret_cast<const char*>(page.body), static_cast<size_t>(page.body_len));
        }
    }

    vorbis_info _info;
    vorbis_comment _comment;
    vorbis_dsp_state _state;
    vorbis_block _block;
    ogg_stream_state _stream;
    std::string _bytes;
};

}

std::string ogg(const Track& track) {
    // A shot is short and must be sharp.
    const bool is_short = track[0].size() < 6 * RATE;
    // Short means fewer than 288000 samples, six seconds. With one channel the encoder reads
    // track[0] alone.
    return Encoder(track[0] == track[1] ? 1 : 2, is_short ? 0.6f : 0.3f).encoded(track);
}

}
