// What is seen, pixel by pixel.
#include <chrono>
#include <thread>

#include "Platform/Canvas/program.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/number.h"
#include "Platform/Files/packaged.h"
#include "Platform/Space/lights.h"
#include "Platform/Space/particles.h"
#include "Platform/Space/renderer.h"
#include "Tests/Platform/Space/world.h"
#include "Tests/user_folder.h"

namespace {

// Colours at the middles of the picture's quarters, row by row.
using Quarters = std::array<Pixel, 4>;

Quarters quarters(const Image& image) {
    const int near = image.width() / 4, far = near * 3;
    return {image.at(near, near), image.at(far, near), image.at(near, far), image.at(far, far)};
}

// Compares exactly, so a shade that is only nearly right becomes '?'. The order is above left,
// above right, below left, below right.
std::string names(const Quarters& pixels) {
    std::string names;
    for (const Pixel& p : pixels)
        names += p == RED ? 'r' : p == GREEN ? 'g' : p == BLUE ? 'b' : p == WHITE ? 'w' : p == BLACK ? '.' : '?';
    return names;
}

struct Blot : Control {
    void draw(Canvas& canvas) override { canvas.rect(inside(), {}); }
};

}

TEST_F(World, pictures_stand_upright_and_turn_counter_clockwise_seen_from_above) {
    auto* flat = view->world().add<Model>();
    struct Case {
        const char* what;
        Point3 turn;
        bool both_sides;
        const char* seen;
    };
    // Turned half round the y axis, r g over b w becomes g r over w b; a quarter roll
    // counter-clockwise makes it g w over r b. Unlit finishes keep the colours exact.
    const Case cases[] = {
        {"its front is toward +z", {}, false, "rgbw"},
        {"its back, from which it isn't seen", {0, PI, 0}, false, "...."},
        {"its back", {0, PI, 0}, true, "grwb"},
        {"rolled to the left", {0, 0, PI / 2}, false, "gwrb"},
        {"tilted over", {PI, 0, 0}, true, "bwrg"},
        // First rolled, then turned: seen from behind, it is rolled to the other side.
        {"rolled and turned", {0, PI, PI / 2}, true, "wgbr"},
    };
    for (const Case& c : cases) {
        flat->mesh =
            shapes::quad({2, 2}).with(Finish({.picture = four_colours(), .lit = false, .both_sides = c.both_sides}));
        flat->turn = c.turn;
        EXPECT_EQ(names(quarters(view->image())), c.seen) << c.what;
    }
}

TEST_F(World, the_camera_looks_where_it_is_turned) {
    // Red to the west, green to the east, blue behind.
    view->world().add<Model>(shapes::box({1, 1, 1}).with(plain(rgb(0xff0000))), Point3{-5, 0, 3});
    view->world().add<Model>(shapes::box({1, 1, 1}).with(plain(rgb(0x00ff00), false)), Point3{5, 0, 3});
    view->world().add<Model>(shapes::box({1, 1, 1}).with(plain(rgb(0x0000ff), false)), Point3{0, 0, 8});
    struct Case {
        double turn;
        Pixel seen;
    };
    // Turn 0 looks toward -z, where nothing stands, and a positive turn goes to the left, so a
    // quarter turn finds red at -x. turn_to_look() gets a way to the east and must find the same
    // box as -PI / 2.
    for (const Case& c : {Case{0, BLACK}, {PI / 2, RED}, {-PI / 2, GREEN}, {PI, BLUE}, {turn_to_look({5, 0}), GREEN}}) {
        camera->turn = {0, c.turn, 0};
        EXPECT_EQ(view->image().at(32, 32), c.seen) << c.turn;
    }
}

TEST_F(World, a_place_is_drawn_where_the_view_says) {
    camera->place = {1, 2, 4};
    camera->turn = {-0.3, 0.2, 0};
    const Point3 place{0.4, 0.9, 0.2};
    view->world().add<Sprite>(Picture(Image(1, 1, RED)), place)->pixel = 0.1;
    const Point seen = view->project(place);
    EXPECT_EQ(view->image().at(static_cast<int>(seen.x), static_cast<int>(seen.y)), RED);
    const Camera::Ray ray = view->ray(view->window_place(place));
    const Point3 way = place - ray.from;
    // A cross product of zero puts the place on the line of the ray, and the positive dot product
    // below puts it ahead rather than behind.
    EXPECT_NEAR(way.cross(ray.way).length(), 0, 1e-9);
    EXPECT_GT(way.dot(ray.way), 0);
    EXPECT_FALSE(camera->is_behind(place));
    EXPECT_TRUE(camera->is_behind(ray.from - ray.way));
}

TEST_F(World, sprites_face_the_camera_and_show_their_part) {
    // The grey around the part would show as '?' if the sprite took in more than its own two by
    // two pixels.
    Image sheet(6, 2, {90, 90, 90, 255});
    sheet.copy(four_colours().image(), 2, 0);
    auto* sprite = view->world().add<Sprite>(Picture(sheet).part({2, 0, 2, 2}));
    sprite->set_height(2);
    EXPECT_EQ(names(quarters(view->image())), "rgbw");
    sprite->mirrored = true;
    EXPECT_EQ(names(quarters(view->image())), "grwb");
    sprite->mirrored = false;
    // From the east, looking west. A sprite that faces the camera turns along; a fixed one is then
    // seen edge on, which shows nothing, until it gets the same quarter turn.
    camera->place = {3, 0, 0};
    camera->turn = {0, PI / 2, 0};
    EXPECT_EQ(names(quarters(view->image())), "rgbw");
    sprite->facing = Facing::fixed;
    EXPECT_EQ(names(quarters(view->image())), "....");
    sprite->turn = {0, PI / 2, 0};
    EXPECT_EQ(names(quarters(view->image())), "rgbw");
    // Standing on its lower edge, it leaves the lower half free.
    sprite->middle = {0.5, 1};
    // The sprite now spans heights 0 to 2 while the picture ends at 1, so its lower row fills the
    // upper half.
    EXPECT_EQ(names(quarters(view->image())), "bw..");
}

TEST_F(World, what_is_seen_through_is_drawn_from_far_to_near) {
    // Covers three quarters of what lies behind it: green over red gives 0.75 green to 0.25 * 0.75
    // = 0.19 red, and the wrong order gives the reverse.
    const auto pane = [&](const Colour& colour, double z) {
        const Finish glass({.tint = colour.with_alpha(0.75f), .cover = Cover::blended, .lit = false});
        view->world().add<Model>(shapes::quad({2, 2}).with(glass), Point3{0, 0, z});
    };
    // Whoever was added first doesn't matter.
    for (const bool near_first : {true, false}) {
        // The second pair stands before the first, at 0.4 and 0.6, so the panes left from the
        // first turn lie behind it. Green is the nearer one both times.
        const double behind = near_first ? 0 : 0.4, before = near_first ? 0.2 : 0.6;
        pane(near_first ? rgb(0x00ff00) : rgb(0xff0000), near_first ? before : behind);
        pane(near_first ? rgb(0xff0000) : rgb(0x00ff00), near_first ? behind : before);
        const Pixel seen = view->image().at(32, 32);
        EXPECT_GT(seen.g, seen.r) << near_first;
    }
}

TEST_F(World, what_is_cut_into_chunks_looks_like_what_is_not) {
    // A floor of many plates, once as one mesh and once as many.
    std::vector<Vertex3> all;
    auto* many = view->world().add<Thing>();
    auto* one = view->world().add<Model>();
    const std::array finishes = {plain(rgb(0xff0000)), plain(rgb(0x00ff00))};
    std::array<Mesh::Part, 2> parts = {Mesh::Part{finishes[0], {}}, {finishes[1], {}}};
    for (int x = -15; x < 15; x++)
        for (int z = -15; z < 15; z++) {
            // x + z goes down to -30; adding 30 keeps the sum from being negative before the cast,
            // and the remainder makes a chequered floor.
            const size_t colour = static_cast<size_t>(x + z + 30) % 2;
            const Point3 at{x * 3.0, 0, z * 3.0};
            const Mesh plate = shapes::plane({3, 3}).with(finishes[colour]);
            many->add<Model>(plate, at);
            // Works on a copy of each corner, moved to the place of its plate, because the single
            // mesh has just one place for all.
            for (Vertex3 vertex : plate.parts()[0].triangles) {
                vertex.x += static_cast<float>(at.x);
                vertex.z += static_cast<float>(at.z);
                parts[colour].triangles.push_back(vertex);
            }
        }
    one->mesh = Mesh({parts[0], parts[1]});
    camera->place = {4, 3, 10};
    camera->turn = {-0.5, 0.7, 0};
    many->set_visible(false);
    const Image whole = view->image();
    many->set_visible(true);
    one->set_visible(false);
    EXPECT_EQ(view->image(), whole);
    // Two empty pictures would be equal as well; this shows that there was a floor to see.
    EXPECT_GT(whole.at(32, 50).r + whole.at(32, 50).g, 0);
}

TEST_F(World, one_mesh_may_stand_in_several_finishes) {
    // The second argument is the point of the quad, counted from its upper left, that lies on its
    // place. With {0, 1} that is the lower left corner, so a quad at (-1, 0) fills the upper left
    // quarter.
    const Mesh quad = shapes::quad({1, 1}, {0, 1}).with(plain(rgb(0xffffff)));
    const Finish cut({.picture = four_colours().part({0, 0, 1, 1}), .cover = Cover::cut, .lit = false});
    const Finish added({.tint = rgb(0x0000ff), .cover = Cover::added, .lit = false});
    // A model's own finish goes before that of its mesh; the second model is given none and stays
    // white.
    view->world().add<Model>(quad, Point3{-1, 0, 0})->finish = cut;
    view->world().add<Model>(quad, Point3{0, 0, 0});
    view->world().add<Model>(quad, Point3{-1, -1, 0})->finish = plain(rgb(0x00ff00));
    view->world().add<Model>(quad, Point3{0, -1, 0})->finish = added;
    // Without any finish nothing is drawn.
    view->world().add<Model>(shapes::quad({9, 9}), Point3{0, 0, 1});
    EXPECT_EQ(names(quarters(view->image())), "rwgb");
}

TEST_F(World, pictures_stay_when_many_of_their_size_come_later) {
    const auto add = [this](const Colour& colour, Point3 at) {
        const Finish finish({.picture = Picture(Image(3, 5, pixel(colour))), .lit = false});
        view->world().add<Model>(shapes::quad({1, 1}, {0, 1}).with(finish), at);
    };
    add(rgb(0xff0000), {-1, 0, 0});
    for (int i = 0; i < 9; i++) {
        // Each comes 0.001 nearer than the last and hides it, so the ninth, the blue one, must be
        // seen while the first red one keeps its picture.
        add(rgb(i < 8 ? 0x00ff00 : 0x0000ff), {0, -1, 0.001 * i});
        EXPECT_EQ(names(quarters(view->image())), i < 8 ? "r..g" : "r..b");
    }
}

TEST_F(World, small_bodies_show_their_inner_sides_only_through_holes) {
    Image holes(2, 1);
    holes.set(1, 0, RED);
    const Mesh crate = shapes::box({1, 1, 1});
    auto* model =
        view->world().add<Model>(crate.with(Finish({.picture = Picture(holes), .cover = Cover::cut, .lit = false})));
    // The left half of the front is open, behind it stands the closed half of the back.
    const Image through = view->image();
    // Seen from the front, the picture on the back runs the other way, so its red half lies behind
    // the hole.
    EXPECT_EQ(through.at(26, 32), RED);
    EXPECT_EQ(through.at(38, 32), RED);
    model->finish = plain(rgb(0x00ff00));
    EXPECT_EQ(view->image().at(26, 32), GREEN);
    EXPECT_LT(view->cost().triangles, 12);
}

TEST_F(World, particles_that_come_once_end) {
    auto* sparks = view->world().add<Particles>(ParticleLook{.count = 4,
                                                             .life = 0.5,
                                                             .pull = {},
                                                             .size = {1, 1},
                                                             .colour = rgb(0xff0000),
                                                             .cover = Cover::cut,
                                                             .once = true});
    Clock::hold();
    // Rounding may add a step: 0.3 s can become 0.35, and twice that 0.7, which still lie on
    // either side of the life of 0.5.
    const auto pass = [&](double seconds) {
        for (; seconds > 0; seconds -= 0.05) {
            Clock::move(0.05);
            tree->frame();
        }
    };
    EXPECT_FALSE(sparks->over());
    pass(0.3);
    EXPECT_EQ(view->image().at(32, 32), RED);
    EXPECT_FALSE(sparks->over());
    pass(0.3);
    EXPECT_EQ(view->image().at(32, 32), BLACK);
    EXPECT_TRUE(sparks->over());
}

TEST_F(World, lamps_reach_as_far_as_their_range_and_the_strongest_count) {
    auto around = std::make_shared<Environment>();
    around->ambient_energy = 0;
    view->set_environment(around);
    view->world().add<Model>(shapes::quad({2, 2}).with(Finish(FinishLook())));
    EXPECT_EQ(view->image().at(32, 32), BLACK);
    // Many weak ones near by, and one strong one.
    for (int i = 0; i < 20; i++)
        view->world().add<PointLight>(Point3{0, 0, 1})->energy = 1e-6;
    auto* lamp = view->world().add<PointLight>(Point3{0, 0, 2});
    lamp->energy = 100;
    // The lamp is 2 away: a range of 3 reaches the quad, 1.9 doesn't. It was added after 20 weak
    // ones, so lamps must be picked by what they give and not by their turn.
    lamp->range = 3;
    EXPECT_EQ(view->image().at(32, 32), WHITE);
    lamp->range = 1.9;
    EXPECT_LT(view->image().at(32, 32).r, 5);
}

TEST_F(World, a_view_that_stands_still_keeps_its_picture) {
    auto* flat = view->world().add<Model>(shapes::quad({4, 4}).with(plain(rgb(0xff0000))));
    const auto shown = [&] { return WindowSurface::current()->image().at(32, 32); };
    EXPECT_EQ(shown(), RED);
    // Whether the window has something new to show.
    const auto is_frame_due = [&] {
        const uint64_t before = picture_changes();
        tree->frame();
        return picture_changes() != before;
    };
    EXPECT_TRUE(is_frame_due());
    view->set_still(true);
    EXPECT_FALSE(is_frame_due());
    // A change made while the view stands still has to wait: red is shown until set_still(false)
    // lets the view draw green.
    flat->finish = plain(rgb(0x00ff00));
    EXPECT_EQ(shown(), RED);
    // Parked: out of the tree and back.
    const Picture kept = view->snapshot();
    // Owns the view while it is out of the tree, until add() takes it back. The frame in between
    // runs without it.
    Held<Node> parked = view->remove();
    tree->frame();
    WindowSurface::current()->add(std::move(parked));
    tree->frame();
    EXPECT_EQ(shown(), RED);
    view->set_still(false);
    EXPECT_EQ(shown(), GREEN);
    EXPECT_EQ(kept.image().at(32, 32), RED);
}

TEST_F(World, loading_makes_ready_what_lamps_will_need_and_keeps_the_picture) {
    view->render();
    const Image before = view->picture().image();
    const Finish leaves({.picture = four_colours(), .cover = Cover::cut});
    view->world().add<Model>(shapes::box({1, 1, 1}).with(leaves));
    const space_parts::Kind lit{.shading = {.cut = true, .lamps = space_parts::MOST_LAMPS, .by_corner = true},
                                .cover = Cover::cut};
    EXPECT_FALSE(space_parts::is_ready(lit));
    // Other threads may draw first.
    while (view->prepare())
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    EXPECT_TRUE(space_parts::is_ready(lit));
    // The box now stands in the middle, yet preparing must not draw it: the picture is still the
    // one rendered first.
    EXPECT_EQ(view->picture().image().at(32, 32), before.at(32, 32));
}

TEST_F(World, a_view_may_cover_the_window_in_pixels_of_its_own) {
    auto* frame = WindowSurface::current()->add<Control>();
    frame->put({10, 10, 20, 20});
    frame->set_clips(true);
    frame->add(view->remove());
    view->set_covers_window(true);
    view->set_coarseness(8);
    // The lower left quarter.
    view->world().add<Model>(shapes::quad({1, 1}, {1, 0}).with(plain(rgb(0xff0000))));
    auto* corner = view->surface_above().add<Blot>();
    corner->put({7, 7, 1, 1});
    tree->frame();
    // 64 pixels at a coarseness of 8 leave 8. The surface above counts in these too: the blot at 7
    // lies at 7 * 8 = 56 in the window.
    EXPECT_EQ(view->picture_size(), Size(8, 8));
    EXPECT_EQ(view->surface_above().size(), Size(8, 8));
    EXPECT_EQ(corner->window_area(), Rect(56, 56, 8, 8));
    const Image image = WindowSurface::current()->image();
    // Points on both sides of the edges: red ends at column 31 and begins at row 32, the blot
    // begins at column 56. Red at (0, 32) also lies outside the clipping frame around the view,
    // which must not cut it.
    const std::tuple<int, int, Pixel> pixels[] = {{0, 32, RED},    {31, 63, RED},   {32, 32, BLACK}, {0, 31, BLACK},
                                                  {55, 56, BLACK}, {56, 56, WHITE}, {63, 63, WHITE}};
    for (const auto& [x, y, seen] : pixels)
        EXPECT_EQ(image.at(x, y), seen) << x << ", " << y;
}

TEST_F(World, copies_may_be_shown_at_some_distances_only) {
    // A red one on the left, three metres away, and a green one on the right, nine metres away.
    const auto stand = [&](const Colour& colour) {
        auto* copies = view->world().add<Copies>(shapes::quad({1, 1}).with(plain(colour)));
        // Both copies look equally large: the far one is three times as far away, three times as
        // big and three times as far to the side. Scaling comes first, or the shift would be
        // scaled too.
        copies->set({Transform3::shift({-0.5, 0, 0}), Transform3::shift({1.5, 0, -6}) * Transform3::scale(3)});
        return copies;
    };
    stand(rgb(0xff0000))->farthest = 5;
    stand(rgb(0x00ff00))->nearest = 5;
    const Image image = view->image();
    EXPECT_EQ(image.at(16, 32), RED);
    EXPECT_EQ(image.at(48, 32), GREEN);
}

TEST_F(World, a_shader_of_its_own_gets_what_each_copy_brings) {
    const UserFolder folder;
    // The left half of a quad takes the colour of its copy, the right half the accent, whose
    // comment gives green as the value until another is set.
    user_files::write("Data/Shaders/Space/copied.glsl",
                      "uniform vec4 accent;  // 0 1 0 1\n"
                      "vec4 paint(vec2 at) { return at.x < 0.5 ? copy : vec4(accent.rgb, 1.0); }\n");
    packaged::set_root(user_files::folder());
    Finish finish({.lit = false, .shader = "copied"});
    auto* copies = view->world().add<Copies>(shapes::quad({1, 1}, {0, 1}).with(finish));
    // Left and right above, and one below that isn't shown.
    copies->set({Transform3::shift({-1, 0, 0}), Transform3(), Transform3::shift({0, -1, 0})},
                {{1, 0, 0, 1}, {0, 0, 1, 1}, {1, 1, 1, 1}});
    copies->shown = 2;
    const auto row = [&](int y) {
        const Image image = view->image();
        return names({image.at(8, y), image.at(24, y), image.at(40, y), image.at(56, y)});
    };
    EXPECT_EQ(row(16), "rgbg");
    EXPECT_EQ(row(48), "....");
    // The mesh was given this finish before, so the change must reach it there too: copies of a
    // finish share their values.
    finish.set("accent", rgb(0xffffff));
    copies->set(0, Transform3::shift({-1, -1, 0}), {0, 0, 1, 1});
    EXPECT_EQ(row(16), "..bw");
    EXPECT_EQ(row(48), "bw..");
    packaged::set_root("");
}

namespace {

void compile_all() {
    using namespace space_parts;
    // Needs a current context, so both callers draw a picture first.
    const auto compile = [](const std::string& name, const Shading& shading, const std::string& body) {
        EXPECT_TRUE(Program(name, vertex_shader(shading, body), prelude(shading), body).works()) << name;
    };
    // Five flags give 32 mixtures for each count of lamps. Cones need lamps, so without lamps the
    // upper 16 repeat the lower.
    for (const int lamps : {0, MOST_LAMPS})
        for (int flags = 0; flags < 32; flags++)
            compile("plain",
                    {.lit = (flags & 1) != 0,
                     .fogged = (flags & 2) != 0,
                     .cut = (flags & 4) != 0,
                     .glows = (flags & 8) != 0,
                     .lamps = lamps,
                     .cones = lamps > 0 && (flags & 16)},
                    PLAIN);
    // Every shader in the folder has to work in all four roles: lit by lamps, cut and glowing, as
    // a sky and as a mapped sky.
    for (const std::string& file : packaged::list("Data/Shaders/Space"))
        for (const Shading& shading :
             {Shading{.own = true, .lamps = 4, .cones = true},
              Shading{.lit = false, .cut = true, .glows = true, .own = true},
              Shading{.lit = false, .fogged = false, .own = true, .sky = true},
              Shading{.lit = false, .fogged = false, .own = true, .sky = true, .mapped = true}})
            compile(file, shading, packaged::text("Data/Shaders/Space/" + file));
}

// A seen window has its own dialect of OpenGL.
void draw_in_a_real_window() {
    // Set before the window is opened, for that is when the driver is chosen; the 1 overrides a
    // value already there.
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    auto window = Window::open("", {64, 64});
    if (!window)
        std::exit(2);
    Tree tree(make<WindowSurface>(std::move(window)));
    auto* view = WindowSurface::current()->add<SpaceView>();
    view->set_covers_window(true);
    view->set_camera(view->world().add<Camera>(Point3{0, 0, 3}));
    view->world().add<Model>(shapes::quad({9, 9}).with(plain(rgb(0xff0000))));
    const bool right = view->image().at(32, 32) == RED;
    compile_all();
    // Failed expectations in the child process don't reach the parent, so they go into the exit
    // code: 2 means no window, 1 a wrong pixel or a shader that fails. Leaving this way destroys
    // no locals, the tree among them.
    std::exit(right && !testing::Test::HasFailure() ? 0 : 1);
}

}

TEST_F(World, all_shaders_compile_for_phones) {
    // The context of unseen windows speaks the phones' dialect.
    view->image();
    compile_all();
}

TEST(space_view, draws_in_a_real_window_too) {
    // Starts the test program anew for the child instead of going on from a bare fork of this one,
    // which may already hold threads and a context.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(draw_in_a_real_window(), testing::ExitedWithCode(0), "");
}
