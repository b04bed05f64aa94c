// json.cpp
// Reading stands on simdjson; writing is ours.
#include "Platform/Core/json.h"

#include <simdjson.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <vector>

#include "Platform/Core/storage.h"

namespace {

using simdjson::dom::element_type;

Value from(const simdjson::dom::element& element);

Value from_array(const simdjson::dom::array& array) {
    Value list = Storage::container(Value::Kind::list, static_cast<uint32_t>(array.size()));
    for (const simdjson::dom::element item : array)
        list.add(from(item));
    return list;
}

Value from_object(const simdjson::dom::object& object) {
    Value record = Storage::container(Value::Kind::record, static_cast<uint32_t>(object.size()));
    for (const auto& [key, item] : object)
        Storage::put(record, key) = from(item);
    return record;
}

Value from(const simdjson::dom::element& element) {
    switch (element.type()) {
        case element_type::ARRAY: return from_array(element.get_array().value_unsafe());
        case element_type::OBJECT: return from_object(element.get_object().value_unsafe());
        case element_type::STRING: return element.get_string().value_unsafe();
        case element_type::INT64: return element.get_int64().value_unsafe();
        case element_type::UINT64: return static_cast<double>(element.get_uint64().value_unsafe());
        case element_type::DOUBLE: return element.get_double().value_unsafe();
        case element_type::BOOL: return element.get_bool().value_unsafe();
        default: return {};
    }
}

class Writer {
public:
    explicit Writer(bool sorted) : _sorted(sorted) {}

    void write(const Value& value) {
        switch (value.kind()) {
            case Value::Kind::null: _out += "null"; break;
            case Value::Kind::boolean: _out += value.boolean() ? "true" : "false"; break;
            case Value::Kind::whole: _number(value.whole()); break;
            case Value::Kind::real: _real(value.real()); break;
            case Value::Kind::text: _text(value.view()); break;
            case Value::Kind::list: _list(value); break;
            case Value::Kind::record: _record(value); break;
        }
    }

    std::string take() { return std::move(_out); }

private:
    template <class Number>
    void _number(Number number) {
        char digits[32];
        _out.append(digits, std::to_chars(digits, digits + sizeof digits, number).ptr);
    }

    void _real(double number) {
        if (!std::isfinite(number)) {
            _out += "null";
            return;
        }
        const size_t start = _out.size();
        _number(number);
        if (_out.find_first_of(".e", start) == std::string::npos)
            _out += ".0";
    }

    void _text(std::string_view text) {
        _out += '"';
        size_t plain = 0;
        for (size_t i = 0; i < text.size(); i++) {
            const auto c = static_cast<unsigned char>(text[i]);
            if (c >= 0x20 && c != '"' && c != '\\')
                continue;
            _out.append(text, plain, i - plain);
            plain = i + 1;
            _escape(c);
        }
        _out.append(text, plain, text.size() - plain);
        _out += '"';
    }

    void _escape(unsigned char c) {
        switch (c) {
            case '"': _out += "\\\""; return;
            case '\\': _out += "\\\\"; return;
            case '\n': _out += "\\n"; return;
            case '\t': _out += "\\t"; return;
            case '\r': _out += "\\r"; return;
            default: break;
        }
        constexpr char HEX[] = "0123456789abcdef";
        _out += "\\u00";
        _out += HEX[c >> 4];
        _out += HEX[c & 15];
    }

    void _list(const Value& list) {
        _open('[');
        for (size_t i = 0; i < list.size(); i++) {
            _next(i == 0);
            write(list[i]);
        }
        _close(']', list.empty());
    }

    void _record(const Value& record) {
        const Entry* entries = Storage::of(record)->entries();
        std::vector<const Entry*> order;
        if (_sorted) {
            for (size_t i = 0; i < record.size(); i++)
                order.push_back(entries + i);
            std::sort(order.begin(), order.end(), [](auto* a, auto* b) { return a->name() < b->name(); });
        }
        _open('{');
        for (size_t i = 0; i < record.size(); i++) {
            const Entry& entry = _sorted ? *order[i] : entries[i];
            _next(i == 0);
            _text(entry.name());
            _out += _sorted ? ": " : ":";
            write(entry.value);
        }
        _close('}', record.empty());
    }

    void _open(char bracket) {
        _out += bracket;
        _level++;
    }

    void _next(bool first) {
        if (!first)
            _out += ',';
        _line();
    }

    void _close(char bracket, bool empty) {
        _level--;
        if (!empty)
            _line();
        _out += bracket;
    }

    void _line() {
        if (_sorted)
            _out.append("\n").append(_level, '\t');
    }

    bool _sorted;
    size_t _level = 0;
    std::string _out;
};

}

std::optional<Value> json::read(std::string_view text) {
    thread_local simdjson::dom::parser parser;
    if (text.size() > parser.capacity() || parser.max_depth() != MOST_LEVELS)
        if (parser.allocate(std::max<size_t>(text.size(), 4096), MOST_LEVELS))
            return {};
    simdjson::dom::element root;
    if (parser.parse(text.data(), text.size()).get(root))
        return {};
    return from(root);
}

std::string json::write(const Value& value) {
    Writer writer(false);
    writer.write(value);
    return writer.take();
}

std::string json::write_sorted(const Value& value) {
    Writer writer(true);
    writer.write(value);
    return writer.take() + "\n";
}
