#include "Tools/Art/Brushes/figure/person.h"

#include <array>
#include <functional>
#include <string>

#include "Tools/Art/Brushes/figure/held.h"
#include "Tools/Art/Brushes/figure/limbs.h"
#include "Tools/Art/Brushes/figure/tailor.h"
#include "Tools/Art/Solids/hats.h"
#include "Tools/Art/Solids/parts.h"
#include "Tools/Art/Solids/prints.h"

namespace {

using person::Layer;
using person::Posture;

struct Coat {
    std::string_view kind;
    // How far it hangs below the hips, and how much thicker than a shirt it is.
    float hem;
    float thick;
};
constexpr Coat COATS[] = {
    {"jacket", 10, 1.2f}, {"quilted", 16, 2.4f}, {"greatcoat", 48, 2}, {"gown", 42, 0.8f}, {"stethoscope", 38, 0.8f},
    {"striped", 4, 0},    {"apron", 6, 0.3f},    {"suit", 14, 0.8f},   {"sweater", 8, 1},  {"leather_coat", 36, 1.2f},
    {"overall", 0, 0.8f}, {"armour", 8, 0.8f},   {"zipped", 14, 0.8f},
};

// How cloth lies on whoever is seen from near by.
constexpr Folds NEAR_FOLDS = {.high = 0.07f, .apart = 9};

constexpr float UPPER_ARM = 29, FORE_ARM = 27, THIGH = 43, SHIN = 42;

class Person {
public:
    Person(Solids& solids, const Value& looks, const Posture& posture, std::vector<Layer>* layers,
           const person::Near* near)
        : _solids(solids), _looks(looks), _posture(posture), _place(solids.stand()), _layers(layers), _near(near) {
        const Value& worn = looks["coat"];
        const auto* known = std::ranges::find(COATS, worn[0].view(), &Coat::kind);
        _coat = known == std::end(COATS) ? COATS[0] : *known;
        _coat.hem = number("hem", static_cast<double>(_coat.hem));
        _cloth = worn[1].text("khaki");
        _second = worn[2].text(_cloth);
        _skin = looks["skin"].text("skin");
        const bool alike =
            _coat.kind == "overall" || _coat.kind == "suit" || _coat.kind == "zipped" || _coat.kind == "armour";
        _trousers = looks["trousers"].text(alike ? _cloth : "grey_cloth");
        _fat = number("fat");
        _age = number("age");
        _woman = looks["woman"].boolean();
        _wide = (_woman ? 0.9f : 1) + 0.05f * number("build");
    }

    void build() {
        const Posture& own = _posture;
        _legs();
        // The trunk has its own place: it leans and turns above the hips.
        const float stoop = own.lean + 5 * _age + 5 * number("stoop");
        _trunk = _place.moved(own.hips).turned(own.turn, -stoop, own.tilt);
        _body();
        _arm(1, own.left_hand);
        _arm(-1, own.right_hand);
        _gear();
        _head(
            _trunk.moved({0, 63, 2.5f}).turned(own.look - own.turn * 0.5f, stoop * 0.75f + own.nod, -own.tilt * 0.6f));
        _begin(Layer::thing);
    }

private:
    // What has been added since the last one belongs to that.
    void _begin(Layer layer) {
        if (_layers)
            _layers->resize(_solids.stuffs.size(), _layer);
        _layer = layer;
    }
    // Parts that hang on him where the solids stand.
    void _hang(const Value& parts) {
        if (parts.is_list())
            build_parts(_solids, parts, _looks["stuffs"]);
    }
    void _wear(std::string_view where) {
        if (_looks["wears"]["on"].view() != where)
            return;
        const Layer before = _layer;
        _begin(Layer::thing);
        _hang(_looks["wears"]["parts"]);
        _begin(before);
    }

    float number(std::string_view key, double otherwise = 0) const {
        return static_cast<float>(_looks[key].real(otherwise));
    }
    void _of(std::string_view material) { limbs::of_worn(_solids, material); }
    // The coat itself, from near by with all that is sewn to it.
    void _of_coat() {
        if (!_near)
            return _of(_cloth);
        Stuff own = _solids.stuff(_cloth);
        own.print = prints::all({prints::worn(), tailor::sewn(_looks["coat"], _solids, _near->pixel)});
        own.shine *= 0.4f;
        _solids.of(own);
    }
    // Stripes go round them too, buttons don't.
    void _of_sleeve() {
        const bool is_alike = _near && (_coat.kind == "striped" || _coat.kind == "sweater");
        is_alike ? _of_coat() : _of(_cloth);
    }
    // What was added since so many corners: places on it are told as on a coat. `middle` is where it hangs from, and
    // where its hem is.
    void _measure(size_t since, Spot3 middle, Spot3 hem) {
        const float deep = std::max(1.0f, middle.y - hem.y);
        for (size_t i = since; i < _solids.at.size(); i++) {
            const Spot3 at = _solids.stand().inward(_solids.at[i]);
            const Spot3 axis = between(middle, hem, std::max(0.0f, (middle.y - at.y) / deep));
            _solids.own[i] = {at.x - axis.x, at.y - middle.y, at.z - axis.z};
        }
    }
    void _of_skin() {
        Stuff own = _solids.stuff(_skin);
        own.tender = 0.4f;
        own.colour = own.colour.mixed(rgb(0xd09a70), 0.25f);
        _solids.of(own);
    }

    void _legs() {
        const Posture& own = _posture;
        _begin(Layer::legs);
        for (const float side : {1.0f, -1.0f}) {
            const bool left = side > 0;
            _solids.stand(_place);
            const Spot3 hip = own.hips + Spot3{side * 8.5f, 0, 0};
            Spot3 ankle = (left ? own.left_foot : own.right_foot) + Spot3{0, left ? own.left_heel : own.right_heel, 0};
            Spot3 knee = limbs::joint(hip, ankle, THIGH, SHIN, {side * 0.25f, 0.5f, 1});
            // Whoever is drawn for his clothes gets his boots later, and these stand upright.
            if (own.elbows != Posture::Elbows::free)
                knee.z += (ankle.z - knee.z) * 0.6f;
            const float round = (!_near ? 1 : _woman ? 0.82f : 0.9f) + 0.12f * _fat;
            _of(_trousers);
            const Ring leg[] = {{hip + Spot3{0, 4, 0}, 9.5f * round, 10 * round},
                                {between(hip, knee, 0.4f), 8.8f * round, 9 * round},
                                {knee, 6.6f, 6.8f},
                                {between(knee, ankle, 0.35f), 6.5f, 7},
                                {between(knee, ankle, 0.8f), 5.4f, 5.6f},
                                {ankle, 5, 5.2f}};
            _solids.tube(leg, {.high = _near ? 0.1f : 0.2f, .apart = 7}, 14, 2.5f);
            _on_leg(side, hip, knee, ankle);
            _begin(Layer::feet);
            if (own.elbows == Posture::Elbows::free)
                _foot(ankle, between(ankle, knee, 0.45f), left ? own.left_heel : own.right_heel);
            _begin(Layer::legs);
            if (left && _looks["holds"].is_text() && _coat.hem < 30) {
                _of("black_leather");
                _solids.ball(knee + Spot3{0, 0, 2.5f}, {6, 7, 6}, 10);
            }
        }
        if (_looks["skirt"].is_text())
            _skirt(_looks["skirt"].text(), 62, 0);
    }

    void _on_leg(float side, Spot3 hip, Spot3 knee, Spot3 ankle) {
        if (_looks["knees"].is_text()) {
            _of(_looks["knees"].text());
            _solids.ball(knee + Spot3{0, 1, 2.4f}, {6.4f, 8, 6.4f}, 10);
        }
        if (_looks["stripe"].is_text()) {
            _of(_looks["stripe"].text());
            const Spot3 out = {side * 6.4f, 0, 0};
            const Ring stripe[] = {
                {hip + out * 1.3f, 2.4f, 2.6f}, {knee + out * 0.75f, 2.2f, 2.4f}, {ankle + out * 0.5f, 2, 2.2f}};
            _solids.tube(stripe, {}, 8, 3);
        }
        if (_looks["shorts"].is_text()) {
            _of(_looks["shorts"].text());
            const Ring wide[] = {{hip + Spot3{0, 4, 0}, 10.6f, 11.4f},
                                 {between(hip, knee, 0.5f), 10.8f, 11},
                                 {between(hip, knee, 0.86f), 11, 11.2f}};
            _solids.tube(wide, {.high = 0.1f, .apart = 6, .along = true}, 14, 2.5f);
        }
        if (_looks["cuffs"].is_text()) {
            _of(_looks["cuffs"].text());
            _solids.rod(between(knee, ankle, 0.3f), between(knee, ankle, 0.44f), 7.8f, 7.6f, 12);
        }
    }

    void _foot(Spot3 ankle, Spot3 top, float heel) {
        _of(_looks["boots"].text("black_leather"));
        const Ring shaft[] = {{top, 7.4f, 7.6f}, {between(top, ankle, 0.5f), 6.8f, 7}, {ankle, 5.6f, 6.4f}};
        _solids.tube(shaft, {.high = 0.08f, .apart = 5}, 12, 3);
        // With its heel up a foot stands on the toes.
        const float down = heel * 0.8f;
        const Ring foot[] = {{ankle + Spot3{0, -3, -5}, 4.6f, 4.5f},
                             {ankle + Spot3{0, -3.5f - down * 0.3f, 4}, 4.9f, 4.6f},
                             {ankle + Spot3{0, -4.6f - down * 0.7f, 12}, 5, 3.6f},
                             {ankle + Spot3{0, -5 - down, 18}, 4, 2.8f}};
        _solids.tube(foot, {}, 10, 3);
    }

    // What hangs from the hips follows the knees a little.
    std::array<Ring, 4> _hanging(float deep, float more) const {
        const Spot3 hips = _posture.hips;
        deep = std::min(deep, std::max(8.0f, hips.y - 10));
        const Spot3 swing = (_posture.left_foot + _posture.right_foot) * 0.5f;
        const float spread = std::abs(_posture.left_foot.z - _posture.right_foot.z) * 0.3f;
        const Spot3 low = {hips.x * 0.5f + swing.x * 0.5f, hips.y - deep, hips.z * 0.5f + swing.z * 0.5f};
        const float wide = 17 * _wide + 2 * _fat + more;
        // Jackets are too short to swing.
        const float loose = std::min(1.0f, deep / 36);
        return {{{hips + Spot3{0, 14, 0}, wide - 1.5f, 11.5f + 2 * _fat + more},
                 {hips, wide + 0.5f, 13 + 2 * _fat + more},
                 {between(hips, low, 0.5f), wide + 2.5f * loose, 13 + (1.5f + spread * 0.5f) * loose + more},
                 {low, wide + (4 + deep * 0.03f) * loose, 13 + (3 + spread) * loose + more}}};
    }

    void _skirt(std::string_view material, float deep, float more, bool is_coat = false) {
        _solids.stand(_place);
        const std::array<Ring, 4> rings = _hanging(deep, more);
        is_coat ? _of_coat() : _of(material);
        const size_t first = _solids.at.size();
        // Only from afar a torn hem looks like one that swings.
        if (_near)
            _solids.tube(rings, NEAR_FOLDS, 36, 3);
        else
            _solids.tube(rings, {.high = 0.12f, .apart = 8, .along = true, .torn = 2.5f}, 24, 3);
        if (is_coat && _near)
            _measure(first, rings[1].at, rings[3].at);
    }

    void _apron(std::string_view material, float deep) {
        _solids.stand(_place);
        const std::array<Ring, 4> rings = _hanging(deep, _looks["skirt"].is_text() ? 1.2f : 0);
        _over(rings, material, [&](Spot3 own) { return own.y < _posture.hips.y + 2 && std::abs(own.x) < 12.4f; });
        _solids.stand(_trunk);
    }

    void _body() {
        const float thick = _coat.thick, belly = 3.2f * std::max(0.0f, _fat), thin = std::min(0.0f, _fat);
        _begin(Layer::coat);
        _solids.stand(_trunk);
        _of(_cloth);
        const float waist = (_woman ? 12.4f : 14.4f) + thick + belly;
        const float chest = (_woman ? 15 : 17.2f) * _wide + thick;
        const Ring trunk[] = {{{0, -6, 0}, 15.5f + thick + belly * 0.5f, 10.5f + thick + belly * 0.6f},
                              {{0, 8, 0.5f + belly * 0.5f}, waist + thin, 10 + thick + belly},
                              {{0, 24, 1}, chest - 1 + thin, 11 + thick + belly * 0.6f},
                              {{0, 38, 0.5f}, chest + 1.2f + thin, 11.6f + thick},
                              {{0, 49, -1}, chest * 0.92f, 9.6f + thick},
                              {{0, 55, -1}, 9, 7.5f}};
        if (_near)
            _near_trunk(waist + thin, chest + thin);
        else
            _solids.tube(trunk, {.high = 0.12f, .apart = 8}, 20, 2.5f);
        if (_woman && !_near) {
            for (const float side : {1.0f, -1.0f})
                _solids.ball({side * 6.5f, 33, 9 + thick}, {6.2f, 6, 5}, 10);
        }
        if (_coat.hem > 12) {
            const Stand trunk_place = _trunk;
            _skirt(_cloth, _coat.hem, 1 + thick * 0.5f, true);
            _trunk = trunk_place;
        }
        _solids.stand(_trunk);
        _front(chest, waist, belly);
        _hang(_looks["on_trunk"]);
        _wear("trunk");
        _solids.stand(_trunk);
        // A collar, and the neck in it.
        _of(_coat.kind == "quilted" || _coat.kind == "greatcoat" ? _cloth : _second);
        const Ring collar[] = {{{0, 51, 0}, 8.6f, 8.2f}, {{0, 56, 1.5f}, 7, 7.2f}};
        _solids.tube(collar, {}, 12, 2);
        _of_skin();
        _solids.rod({0, 52, 0}, {0, 62, 2}, 5.2f, 5);
    }

    // Shoulders slope, a breast is no pair of balls, and cloth lies in wide folds.
    void _near_trunk(float waist, float chest) {
        const float thick = _coat.thick, belly = 3.2f * std::max(0.0f, _fat), breast = _woman ? 1.8f : 0;
        const Ring rings[] = {{{0, -6, 0}, 15.5f + thick + belly * 0.5f, 10.5f + thick + belly * 0.6f},
                              {{0, 8, 0.5f + belly * 0.5f}, waist, 10 + thick + belly},
                              {{0, 22, 1}, waist + (chest - waist) * 0.6f, 10.6f + thick + belly * 0.6f},
                              {{0, 34, 0.8f + breast * 0.6f}, chest, 11.4f + thick + breast},
                              {{0, 42, 0.2f}, chest + 0.6f, 11 + thick},
                              {{0, 47, -0.6f}, chest * 0.96f, 9.8f + thick},
                              {{0, 51, -1}, chest * 0.7f, 8.4f + thick * 0.6f},
                              {{0, 54, -1}, chest * 0.42f, 7},
                              {{0, 56, -0.6f}, 6, 6.4f}};
        _of_coat();
        const size_t first = _solids.at.size();
        _solids.tube(rings, NEAR_FOLDS, 48, 1.5f);
        _measure(first, {}, {0, -1, 0});
        if (_coat.kind != "apron" && _coat.kind != "overall")
            return;
        // The bib, and what holds it.
        const std::string bib = _second == _cloth ? "leather" : _second;
        _over(rings, bib, [](Spot3 own) { return own.y < 40 && own.y > -4 && std::abs(own.x) < 12 - own.y * 0.08f; });
        _over(rings, bib, [](Spot3 own) {
            return own.y >= 40 && own.y < 53 && std::abs(std::abs(own.x) - 7.4f + (own.y - 40) * 0.1f) < 1.4f;
        });
        _apron(bib, _coat.kind == "apron" ? 44.0f : 16.0f);
    }

    // A piece of cloth over a body of these rings, where `covers` says so, as seen from before.
    void _over(std::span<const Ring> rings, std::string_view material, const std::function<bool(Spot3)>& covers) {
        std::vector<Ring> wider(rings.begin(), rings.end());
        for (Ring& ring : wider) {
            ring.wide += 0.8f;
            ring.deep += 0.8f;
        }
        _of(material);
        const size_t first = _solids.triangles.size();
        _solids.tube(wider, NEAR_FOLDS, 64, 1);
        _solids.carve(first, [&](Spot3 own) { return own.z < 0 || !covers(own); });
    }

    void _front(float chest, float waist, float belly) {
        const float front = 11.5f + _coat.thick + belly * 0.8f;
        if (_coat.kind == "apron" && !_near) {
            _of(_second);
            const Ring cloth[] = {{{0, 40, front + 0.2f}, 9, 1},
                                  {{0, 20, front + 0.8f}, 12, 1.4f},
                                  {{0, -4, front + 1.6f}, 13.5f, 1.6f},
                                  {{0, -34, front + 1.5f}, 14, 1.4f}};
            _solids.tube(cloth, {.high = 0.1f, .apart = 8, .along = true}, 16, 3);
        } else if (_coat.kind == "armour") {
            _of(_second);
            const Ring plate[] = {{{0, 12, 0.8f}, waist + 2.5f, 13 + belly}, {{0, 44, 0.5f}, chest + 1, 14}};
            _solids.tube(plate, {.high = 0.03f, .apart = 9}, 18, 3);
            _of("leather");
            for (const float x : {-9.0f, 0.0f, 8.5f})
                _solids.box({x, 14, front + 3}, {3.6f, 5.5f, 2.4f}, 0.8f);
        } else if (_coat.kind == "striped" && !_near) {
            for (int i = 0; i < 6; i++) {
                const float y = 4 + static_cast<float>(i) * 7.5f;
                _of(_second);
                const float wide = y < 20 ? waist : chest;
                const Ring stripe[] = {{{0, y, 0.8f}, wide + 0.8f, front + 0.4f},
                                       {{0, y + 2.6f, 0.8f}, wide + 0.8f, front + 0.4f}};
                _solids.tube(stripe, {}, 18, 3);
            }
        } else if (_second != _cloth && !_near) {
            // What is worn beneath shows at the neck.
            _of(_second);
            _solids.ball({0, 46, 6.5f}, {4.6f, 9, 5.6f}, 12);
        }
        if (_coat.hem <= (_near ? 12 : 20) && !_looks["skirt"].is_text()) {
            _of("black_leather");
            const float more = _near ? std::max(_coat.thick, 1.2f) + 0.8f : _coat.thick;
            const Ring belt[] = {{{0, 0, 0.3f}, 16.2f + more + belly * 0.6f, 11.6f + more + belly * 0.8f},
                                 {{0, 4, 0.3f}, 16 + more + belly * 0.6f, 11.5f + more + belly * 0.8f}};
            _solids.tube(belt, {}, 16, 3);
        }
    }

    void _arm(float side, Spot3 hand) {
        _solids.stand(_trunk);
        const float thick = _coat.thick * 0.7f;
        const Spot3 shoulder = {side * (_woman ? 15.5f : 18.2f) * _wide, 47, 0};
        Spot3 wrist = Spot3{0, 47, 0} + hand;
        if (_posture.elbows != Posture::Elbows::free)
            return _still_arm(side, shoulder, wrist);
        const Spot3 elbow = limbs::joint(shoulder, wrist, UPPER_ARM, FORE_ARM, {side * 0.8f, -0.7f, -0.6f});
        _of(_cloth);
        const bool bare = _coat.kind == "apron";
        if (_near)
            return _near_arm(side, shoulder, elbow, wrist, bare);
        const Spot3 cuff = between(elbow, wrist, bare ? 0.15f : 0.82f);
        const Ring sleeve[] = {{shoulder + Spot3{-side * 2, 2.5f, 0}, 6.6f + thick},
                               {between(shoulder, elbow, 0.25f), 6.8f + thick},
                               {between(shoulder, elbow, 0.7f), 5.6f + thick},
                               {elbow, 5.1f + thick},
                               {cuff, 4.4f + thick}};
        _solids.tube(sleeve, {.high = 0.2f, .apart = 6}, 12, 2);
        if (side > 0 && _looks["band"].is_text()) {
            _solids.of(_looks["band"].view());
            _solids.rod(between(shoulder, elbow, 0.42f), between(shoulder, elbow, 0.6f), 7.4f + thick, 7.2f + thick,
                        12);
        }
        _looks["holds"].is_text() && !_woman ? _of("leather") : _of_skin();
        const Spot3 way = unit(wrist - elbow);
        _solids.rod(cuff, wrist, 3.4f, 3.2f);
        _solids.ball(wrist + way * 5, {3.6f, 4.6f, 4}, 10);
        (side > 0 ? _left : _right) = wrist + way * 5;
    }

    // It comes out of the shoulder instead of lying on it.
    static std::vector<Ring> _near_sleeve(float side, Spot3 shoulder, Spot3 elbow, float thick) {
        return {{shoulder + Spot3{-side * 6, -2.5f, -0.6f}, 3.4f + thick},
                {shoulder + Spot3{-side * 2.2f, -4.4f, 0}, 5.6f + thick},
                {between(shoulder, elbow, 0.4f), 5.8f + thick},
                {between(shoulder, elbow, 0.8f), 5.1f + thick},
                {elbow, 4.9f + thick}};
    }

    void _near_arm(float side, Spot3 shoulder, Spot3 elbow, Spot3 wrist, bool bare) {
        _of_sleeve();
        const float thick = _coat.thick * 0.6f, slim = _woman ? 0.7f : 0;
        const Spot3 cuff = between(elbow, wrist, bare ? 0.1f : 0.86f);
        std::vector<Ring> sleeve = _near_sleeve(side, shoulder, elbow, thick - slim);
        sleeve.push_back({between(elbow, cuff, 0.5f), 4.7f + thick - slim});
        sleeve.push_back({cuff, 4 + thick - slim});
        _solids.tube(sleeve, {.high = 0.12f, .apart = 6}, 24, 1.2f);
        _of_skin();
        const Spot3 way = unit(wrist - elbow);
        _solids.rod(between(elbow, wrist, bare ? 0.05f : 0.8f), wrist + way, bare ? 3.6f : 2.8f, 2.5f);
        // A back of the hand, fingers that bend a little, a thumb.
        const Spot3 palm = wrist + way * 4.4f, tips = palm + unit(way + Spot3{-side * 0.5f, -0.5f, 0.1f}) * 5;
        const Ring hand[] = {
            {wrist, 2.6f, 2.4f}, {palm, 3.4f, 2.3f}, {between(palm, tips, 0.55f), 3.2f, 2.2f}, {tips, 2.4f, 1.8f}};
        _solids.tube(hand, {}, 14, 1);
        _solids.rod(wrist + way * 2, palm + way * 2 + Spot3{-side * 3.2f, 0, 2}, 1.5f, 1);
        (side > 0 ? _left : _right) = palm;
    }

    // The upper arm is the jacket's; what hangs on it belongs to the hands.
    void _still_arm(float side, Spot3 shoulder, Spot3 wrist) {
        const float thick = _coat.thick * 0.7f;
        const Spot3 elbow = side > 0 ? person::LEFT_ELBOW : person::RIGHT_ELBOW;
        _begin(Layer::coat);
        _of_sleeve();
        const Ring upper[] = {{shoulder + Spot3{-side * 6, 2.5f, 0}, 3.8f + thick},
                              {shoulder + Spot3{-side * 1.5f, -1.5f, 0}, 6 + thick},
                              {between(shoulder, elbow, 0.3f), 6.6f + thick},
                              {between(shoulder, elbow, 0.8f), 5.5f + thick},
                              {elbow, 5.1f + thick}};
        if (_near)
            _solids.tube(_near_sleeve(side, shoulder, elbow, thick), {.high = 0.16f, .apart = 6}, 36, 0.7f);
        else
            _solids.tube(upper, {.high = 0.2f, .apart = 6}, 12, 2);
        if (_looks["band"].is_text()) {
            _of(_looks["band"].text());
            _solids.rod(between(shoulder, elbow, 0.42f), between(shoulder, elbow, 0.64f), 7.2f + thick, 7 + thick, 12);
        }
        if (_posture.elbows == Posture::Elbows::last)
            return;
        _begin(Layer::sleeves);
        _of(_looks["sleeves"].text("grey_cloth"));
        const Ring lower[] = {{elbow, 6}, {between(elbow, wrist, 0.5f), 5.2f}, {between(elbow, wrist, 0.84f), 4.6f}};
        _solids.tube(lower, {.high = 0.2f, .apart = 6}, 12, 2);
        _begin(Layer::hands);
        _of_skin();
        const Spot3 way = unit(wrist - elbow);
        _solids.rod(between(elbow, wrist, 0.8f), wrist, 3.4f, 3.2f);
        _solids.ball(wrist + way * 4, {4, 4.6f, 4.2f}, 10);
        (side > 0 ? _left : _right) = wrist + way * 4;
    }

    void _gear() {
        _begin(Layer::weapon);
        _solids.stand(_trunk);
        if (_looks["in_hand"].is_list()) {
            const Value& points = _looks["points"];
            const auto along = [&](size_t axis) { return static_cast<float>(points[axis].real()); };
            _solids.stand(held::at_grip(
                _trunk, _right, points.is_list() ? unit({along(0), along(1), along(2)}) : unit(_left - _right)));
            return _hang(_looks["in_hand"]);
        }
        if (_looks["pack"].is_text()) {
            _begin(Layer::thing);
            _of(_looks["pack"].text());
            const Ring pack[] = {
                {{1, 6, -19}, 13, 8}, {{0, 22, -21}, 15, 10.5f}, {{0, 40, -19}, 13.5f, 9}, {{-1, 48, -17}, 10, 6}};
            _solids.tube(pack, {.high = 0.09f, .apart = 9}, 16, 3);
            _of("canvas");
            _solids.rod({-15, 50, -18}, {15, 51, -18}, 5);
            for (const float side : {1.0f, -1.0f}) {
                _of("leather");
                const Ring strap[] = {{{side * 10, 52, -8}, 2, 1.6f},
                                      {{side * 10.5f, 53, 4}, 2, 1.6f},
                                      {{side * 12, 36, 13}, 2, 1.6f},
                                      {{side * 15, 20, 8}, 2, 1.6f}};
                _solids.tube(strap, {}, 8, 3);
            }
            _begin(Layer::weapon);
        }
        const std::string_view holds = _looks["holds"].view();
        if (holds == "basket" || (!holds.empty() && _posture.arm != Posture::Arm::none))
            held::add(_solids, holds, {_trunk, _right, _left, _posture.arm == Posture::Arm::aims});
    }

    // Head -----------------------------------------------------------------------------------------------------------

    bool _has(std::string_view extra) const {
        return std::ranges::any_of(_looks["extras"].items(), [&](const Value& own) { return own[0].view() == extra; });
    }

    void _head(Stand place) {
        if (_near && _near->head) {
            _solids.stand(place);
            return _solids.put(*_near->head);
        }
        // A little larger than in life: it tells who one is.
        for (Spot3& axis : place.axes)
            axis = axis * 1.12f;
        _begin(Layer::head);
        _solids.stand(place);
        _of_skin();
        const float wide = _woman ? 7.1f : 7.7f;
        _solids.ball({0, 9, 0}, {wide, 9.6f, 9.4f}, 16);
        const Ring jaw[] = {
            {{0, 8, 3}, wide - 0.8f, 6.6f}, {{0, 2, 3.5f}, wide - 1.4f, 6.2f}, {{0, -1.6f, 4.5f}, wide - 3.4f, 4}};
        _solids.tube(jaw, {}, 14, 2);
        _solids.ball({0, 4.8f, 10.6f}, {1.5f, 2.4f, 2.2f}, 8);
        for (const float side : {1.0f, -1.0f})
            _solids.ball({side * wide, 6, 0}, {1.1f, 2.8f, 1.8f}, 8);
        const auto [mask_kind, hat] = std::pair{_has("gas_mask"), _looks["hat"][0].view()};
        if (!mask_kind)
            _face(wide);
        _begin(Layer::thing);
        if (_has("gas_mask"))
            _mask();
        else if (_has("gauze"))
            _gauze(wide);
        _begin(Layer::head);
        if (hat.empty() || hat == "nurse_cap" || hat == "beret" || hat == "sailor_cap" || hat == "fedora" ||
            hat == "hard_hat")
            _hair(wide, !hat.empty());
        else if (_looks["cut"].view() == "long" || _looks["cut"].view() == "bob")
            _hair(wide, true);
        _wear("head");
        _solids.stand(place);
        _begin(Layer::hat);
        if (!hat.empty())
            add_hat(_solids, _looks["hat"], wide, 2);
    }

    void _face(float wide) {
        _solids.of(Stuff{.colour = rgb(0x2a1d18), .wins = true});
        for (const float side : {1.0f, -1.0f})
            _solids.box({side * 3.3f, 6.9f, 8.9f}, {1.1f, 0.8f, 0.8f}, 0.1f);
        // In small pictures a mouth looks like a beard.
        if (_posture.elbows == Posture::Elbows::free) {
            _solids.of(Stuff{.colour = rgb(0x8a5242), .tender = 0.4f});
            _solids.box({0, 0.8f, 9.4f}, {2.3f, 0.6f, 0.6f}, 0.2f);
        }
        const std::string_view beard = _looks["beard"].view();
        if (_has("glasses") || _has("goggles")) {
            _solids.of(Stuff{.colour = rgb(0x9fb8b4), .shine = 0.8f, .wins = true});
            for (const float side : {1.0f, -1.0f})
                _solids.ball({side * 3.4f, 6.8f, 9.6f}, {2.1f, 1.7f, 0.7f}, 8);
        }
        if (beard.empty())
            return;
        Stuff hair = _solids.stuff(_looks["hair"].text("brown_hair"));
        if (beard == "stubble")
            hair.colour = hair.colour.mixed(_solids.stuff(_skin).colour, 0.62f);
        _solids.of(hair);
        const size_t first = _solids.triangles.size();
        if (beard == "full" || beard == "long" || beard == "stubble") {
            const float more = beard == "stubble" ? 0 : 0.9f, down = beard == "long"   ? 17.0f
                                                                     : beard == "full" ? 7.0f
                                                                                       : 3.0f;
            const Ring ring[] = {{{0, 3.4f, 3.2f}, wide - 0.3f + more, 6.5f + more},
                                 {{0, 0, 4}, wide - 0.8f + more, 6.3f + more},
                                 {{0, -down * 0.6f, 5.5f}, wide - 2.8f + more, 4.6f + more},
                                 {{0, -down, 6}, 2.2f + more, 2.4f + more}};
            _solids.tube(ring, {.high = 0.08f, .apart = 3, .along = true}, 14, 1.5f);
        }
        if (beard != "stubble")
            _solids.ball({0, 2.7f, 9.8f}, {beard == "walrus" ? 4.8f : 3.4f, beard == "walrus" ? 1.9f : 1.2f, 1.5f}, 10);
        if (beard == "goatee")
            _solids.ball({0, -2, 8.4f}, {2.4f, 3, 2}, 8);
        if (beard != "stubble")
            limbs::fur(_solids, first, {.count = 60, .longest = 3, .swept = {0, -1, 0.1f}});
    }

    void _mask() {
        _solids.of(Stuff{.colour = rgb(0x4a4f48), .shine = 0.25f});
        const Ring face[] = {{{0, 12, 2.4f}, 7.8f, 8.6f}, {{0, 5, 3}, 7.9f, 8.6f}, {{0, -1, 5}, 5.6f, 6}};
        _solids.tube(face, {}, 14, 2);
        _solids.rod({0, 1.5f, 10}, {2.5f, -3, 17}, 3.4f, 3.2f);
        for (const float side : {1.0f, -1.0f}) {
            _solids.of(Stuff{.colour = rgb(0xcfe0c8), .shine = 0.8f, .wins = true});
            _solids.ball({side * 3.6f, 7.4f, 10.4f}, {2.3f, 2.1f, 1.3f}, 10);
        }
    }

    void _gauze(float wide) {
        for (const Value& extra : _looks["extras"].items())
            if (extra[0].view() == "gauze")
                _of(extra[1].text());
        const Ring cloth[] = {{{0, 5, 3}, wide + 0.2f, 7.4f},
                              {{0, 1, 3.8f}, wide - 0.6f, 7},
                              {{0, -3, 4}, wide - 2, 5},
                              {{0, -9, 3}, 6, 5.5f}};
        _solids.tube(cloth, {.high = 0.06f, .apart = 4}, 14, 1.5f);
    }

    void _hair(float wide, bool beneath_hat) {
        const std::string_view cut = _looks["cut"].view();
        if (cut == "bald" && !beneath_hat) {
            _solids.of(_looks["hair"].text("grey_hair"));
            for (const float side : {1.0f, -1.0f})
                _solids.ball({side * (wide - 0.8f), 8, -3.5f}, {1.8f, 4, 4.5f}, 8);
            return;
        }
        _solids.of(_looks["hair"].text("brown_hair"));
        const size_t first = _solids.triangles.size();
        const float thick = cut == "crew" ? 0.7f : cut == "tousled" ? 2.2f : 1.5f;
        // Over the skull, its edge before the forehead.
        const Ring cap[] = {{{0, 4.5f, -4}, wide + thick - 0.6f, 6.4f + thick},
                            {{0, 9, -2.4f}, wide + thick, 9 + thick},
                            {{0, 14, -0.6f}, wide + thick - 0.8f, 9 + thick},
                            {{0, 17.6f + thick, -0.5f}, wide - 3, 5.5f}};
        _solids.tube(cap, {.high = 0.05f, .apart = 3, .along = true}, 16, 1.5f);
        if (cut == "bun")
            _solids.ball({0, 19, -5}, {4.4f, 4.2f, 4.4f}, 10);
        if (cut == "long" || cut == "bob" || cut == "braid") {
            const float down = cut == "bob" ? -2.0f : cut == "long" ? -10.0f : 0.0f;
            const Ring back[] = {
                {{0, 10, -3}, wide + 2, 8.4f}, {{0, 2, -4}, wide + 2.2f, 7}, {{0, down, -4.5f}, wide + 1, 5.6f}};
            _solids.tube(back, {.high = 0.08f, .apart = 3, .along = true}, 14, 2);
        }
        if (cut == "braid") {
            const Ring braid[] = {{{4, 0, -8}, 3}, {{7, -10, -4}, 2.6f}, {{8, -22, 4}, 2.2f}, {{8, -30, 7}, 1.4f}};
            _solids.tube(braid, {.high = 0.3f, .apart = 5}, 10, 1.5f);
        }
        if (cut == "tousled")
            limbs::fur(_solids, first, {.count = 90, .longest = 4.5f, .swept = {0.2f, 0.3f, 0}});
    }

    Solids& _solids;
    const Value& _looks;
    const Posture& _posture;
    const Stand _place;
    std::vector<Layer>* const _layers;
    const person::Near* const _near;
    Layer _layer = Layer::thing;
    Stand _trunk;
    Coat _coat;
    std::string _cloth, _second, _skin, _trousers;
    float _fat = 0, _age = 0, _wide = 1;
    bool _woman = false;
    Spot3 _left, _right;
};

}

person::Posture person::falling(int moment) {
    constexpr float HIPS[] = {62, 58, 48, 26}, LEANS[] = {18, -10, -6, 0};
    return {.hips = {0, HIPS[moment], 0},
            .lean = LEANS[moment],
            .tilt = moment == 0 ? -10.0f : 5.0f,
            .left_foot = {12, 8, moment < 2 ? -14.0f : 18.0f},
            .right_foot = {-13, 8, moment < 2 ? -24.0f : 4.0f},
            .left_heel = moment < 2 ? 10.0f : 0,
            .right_heel = moment < 2 ? 10.0f : 0,
            .left_hand = moment == 0 ? Spot3{6, -30, 18} : Spot3{38, -22, 6},
            .right_hand = moment == 0 ? Spot3{-16, -40, 16} : Spot3{-34, 10, -2},
            .nod = moment == 0 ? -22.0f : 16.0f};
}

void person::build(Solids& solids, const Value& looks, const Posture& posture, std::vector<Layer>* layers,
                   const Near* near) {
    const Stand before = solids.stand();
    Person(solids, looks, posture, layers, near).build();
    solids.stand(before);
}
