// The walls, floor and ceiling of the player's house. Their light was worked out beforehand: how much each spot gets of
// sky, lamps and fire, and whether the sun reaches it. Only the colours of these change.
uniform sampler2D lm1;         // smooth
uniform sampler2D lm2;         // smooth
uniform sampler2D wall_tex;    // hard repeated
uniform sampler2D floor_tex;   // hard repeated
uniform sampler2D ceil_tex;    // hard repeated
uniform sampler2D mould_tex;   // hard repeated
uniform float mould;
uniform float wet;
uniform vec4 ambient_colour;          // 0.3 0.25 0.2 1
uniform vec4 sky_colour;       // 1 1 1 1
uniform vec4 lamp_colour;      // 1 0.72 0.42 1
uniform vec4 fire_colour;      // 0 0 0 1
uniform float night;

// Metres that a picture covers.
const float TILE = 3.0;

vec4 paint(vec2 at) {
    // Beams and what else is made of boards has no wall's picture.
    bool level = abs(normal.y) > 0.5 || colour.r < 0.5;
    vec3 skin;
    if (!level) {
        vec2 spot = vec2(abs(normal.x) > 0.5 ? place.z : place.x, -place.y) / TILE;
        skin = texture(wall_tex, spot).rgb;
        vec4 spots = texture(mould_tex, spot);
        skin = mix(skin, spots.rgb, spots.a * mould);
    } else if (normal.y > 0.5 && colour.r > 0.5) {
        skin = texture(floor_tex, place.xz / TILE).rgb;
    } else {
        skin = texture(ceil_tex, (abs(normal.x) > 0.5 ? place.yz : place.xz) / TILE).rgb;
        if (colour.r < 0.5)
            skin *= vec3(0.66, 0.52, 0.4);
    }
    // Files hold the roots of light.
    vec3 fall = textureLod(lm1, at, 0.0).rgb, more = textureLod(lm2, at, 0.0).rgb;
    fall *= fall * 4.0;
    // By day nobody needs lamps.
    vec3 light = ambient_colour.rgb * (0.25 + 0.75 * more.r) * 0.4 + sky_colour.rgb * (fall.r + 1.6 * more.g * more.g) +
                 lamp_colour.rgb * fall.g * mix(0.55, 1.05, night) + fire_colour.rgb * fall.b * 2.0;
    if (wet > 0.0 && normal.y > 0.5) {
        // Water on the boards shows the hole above.
        float along = 1.0 - clamp(-toward.y, 0.0, 1.0), film = smoothstep(0.35, 0.7, noise(place.xz * 1.3)) * wet;
        skin *= 1.0 - 0.25 * film;
        light += film * along * along * sky_colour.rgb * 0.12;
    }
    light = light * 1.25 / (1.0 + light * 0.25);
    glow = skin * skin * light;
    // What flashes and torches add.
    return vec4(skin * 0.45, 1.0);
}
