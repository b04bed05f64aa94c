// The player's house from within, and whatever stands there. The light of its walls, floor and ceiling was worked out
// beforehand: how much each spot gets of sky, lamps and fire, and whether the sun reaches it. Only the colours of these
// change. Things take the light of the wall that looks the same way.
uniform sampler2D lm1;         // smooth
uniform sampler2D lm2;         // smooth
uniform sampler2D wall_tex;    // hard repeated
uniform sampler2D floor_tex;   // hard repeated
uniform sampler2D ceil_tex;    // hard repeated
uniform sampler2D mould_tex;   // hard repeated
uniform float mould;
uniform float wet;
uniform vec4 ambient_colour;  // 0.3 0.25 0.2 1
uniform vec4 sky_colour;       // 1 1 1 1
uniform vec4 lamp_colour;      // 1 0.72 0.42 1
uniform vec4 fire_colour;      // 0 0 0 1
uniform float night;
// Of a thing: 1, or 2 where it turns to the viewer.
uniform float thing;
// Of the floor, in the north-west.
uniform vec3 corner;

// Metres that a picture covers.
const float TILE = 3.0;

// Where walls lie in the pictures of light, in pixels: see the brush that paints them.
const vec2 LIGHT = vec2(512.0, 320.0);
vec2 spot(vec2 from, vec2 size, vec2 share) {
    return (from + 0.5 + clamp(share, 0.01, 0.99) * (size - 1.0)) / LIGHT;
}
vec2 wall_behind() {
    vec3 share = (place - corner) / vec3(9.0, 3.0, 7.0);
    if (thing > 1.5 || normal.y > 0.6)
        return spot(vec2(0.0), vec2(128.0, 100.0), share.xz);
    if (normal.y < -0.6)
        return spot(vec2(129.0, 0.0), vec2(128.0, 100.0), share.xz);
    if (abs(normal.z) > abs(normal.x))
        return spot(vec2(normal.z > 0.0 ? 0.0 : 129.0, 101.0), vec2(128.0, 44.0), vec2(share.x, 1.0 - share.y));
    return spot(vec2(normal.x > 0.0 ? 258.0 : 359.0, 101.0), vec2(100.0, 44.0), vec2(share.z, 1.0 - share.y));
}

vec3 skin_of_shell(vec2 at) {
    // Beams and what else is made of boards has no wall's picture.
    bool level = abs(normal.y) > 0.5 || colour.r < 0.5;
    vec3 skin;
    if (!level) {
        vec2 on = vec2(abs(normal.x) > 0.5 ? place.z : place.x, -place.y) / TILE;
        skin = texture(wall_tex, on).rgb;
        if (mould > 0.0) {
            vec4 spots = texture(mould_tex, on);
            skin *= mix(vec3(1.0), vec3(0.64, 0.66, 0.57), spots.a * mould);
        }
    } else if (normal.y > 0.5 && colour.r > 0.5) {
        skin = texture(floor_tex, place.xz / TILE).rgb;
    } else {
        skin = texture(ceil_tex, (abs(normal.x) > 0.5 ? place.yz : place.xz) / TILE).rgb;
        if (colour.r < 0.5)
            skin *= vec3(0.66, 0.52, 0.4);
    }
    return skin;
}

vec4 paint(vec2 at) {
    vec4 seen = thing > 0.0 ? picture(at) * tint * vec4(colour.rgb, 1.0) : vec4(skin_of_shell(at), 1.0);
    vec3 skin = seen.rgb;
    if (thing > 0.0)
        at = wall_behind();
    // Files hold the roots of light.
    vec3 fall = textureLod(lm1, at, 0.0).rgb;
    fall *= fall * 4.0;
    // What stands upright lies in no patch of sunlight.
    vec2 more = thing > 1.5 ? vec2(1.0, 0.0) : textureLod(lm2, at, 0.0).rg;
    // By day nobody needs lamps.
    vec3 light = ambient_colour.rgb * (0.25 + 0.75 * more.r) * mix(0.4, 0.22, night) +
                 sky_colour.rgb * (fall.r + 1.6 * more.g * more.g) * mix(1.0, 0.45, night) +
                 lamp_colour.rgb * fall.g * mix(0.4, 1.05, night) + fire_colour.rgb * fall.b * 3.6;
    if (wet > 0.0 && normal.y > 0.5 && thing == 0.0) {
        // Water on the boards shows the hole above.
        float along = 1.0 - clamp(-toward.y, 0.0, 1.0), film = smoothstep(0.35, 0.7, noise(place.xz * 1.3)) * wet;
        skin *= 1.0 - 0.25 * film;
        light += film * along * along * sky_colour.rgb * 0.12;
    }
    light = light * 1.45 / (1.0 + light * 0.25);
    glow = skin * skin * light;
    // What flashes and torches add.
    return vec4(skin * 0.45, seen.a);
}
