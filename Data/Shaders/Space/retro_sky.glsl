// The sky over a place: clouds of two pictures, one fading into the other, what stands on the horizon, and the lights
// of night and of discharges. All of it in the pixels of the sky pictures: 1024 around, 256 from the horizon up.
uniform sampler2D sky_a;      // hard repeated
uniform sampler2D sky_b;      // hard repeated
uniform float blend;
uniform vec2 wind;
uniform vec4 haze;            // 0.5 0.52 0.5 1
uniform sampler2D horizon;    // hard repeated
uniform vec4 horizon_tint;    // 0.3 0.32 0.3 1
// How much of what stands at some 50 m is seen through the fog.
uniform float view;           // 0.5
uniform sampler2D bolts;      // hard
uniform sampler2D moon;       // hard
uniform float moon_alpha;
uniform float stars;
uniform float glow_amount;
uniform vec4 glow_color;      // 1 0.52 0.22 1
uniform float grade;          // 0.1
uniform float veins;
uniform float flash;
// Through a scope, where a pixel of it would be a block: its pictures are read as means.
uniform float soft;
// Where it stands, how wide it is, which of four, how bright.
uniform vec4 bolt;

const vec2 PIXELS = vec2(1024.0, 256.0);
// Around the horizon and up, in shares of a turn and of the way to the zenith.
const vec2 SUN = vec2(0.097, 0.02);
const vec2 MOON = vec2(0.097, 0.3);
// Of the strip and of a bolt, likewise.
const float STRIP = 0.125, BOLT_HIGH = 0.42;

// How far apart two headings are, at most half a turn.
float apart(float a, float b) { return fract(a - b + 0.5) - 0.5; }

vec4 read(sampler2D picture, vec2 at) {
#ifdef MAPPED
    return textureLod(picture, at, 0.0);
#else
    if (soft == 0.0)
        return textureLod(picture, at, 0.0);
    vec2 size = vec2(textureSize(picture, 0)), spot = at * size - 0.5, share = fract(spot);
    vec2 from = (floor(spot) + 0.5) / size, next = 1.0 / size;
    return mix(mix(textureLod(picture, from, 0.0), textureLod(picture, from + vec2(next.x, 0.0), 0.0), share.x),
               mix(textureLod(picture, from + vec2(0.0, next.y), 0.0), textureLod(picture, from + next, 0.0), share.x),
               share.y);
#endif
}

// Cracks of light: thin, jagged, and brighter where they meet.
float branches(vec2 at) {
    vec2 jagged = at + (vec2(noise(at * 7.0), noise(at * 7.0 + 31.0)) - 0.5) * 0.45;
    float large = 1.0 - abs(2.0 * noise(jagged) - 1.0), small = 1.0 - abs(2.0 * noise(jagged * 2.3 + 9.0) - 1.0);
    return smoothstep(0.95, 0.99, large) + 0.6 * smoothstep(0.95, 0.99, small) * smoothstep(0.6, 0.95, large);
}

vec4 paint(vec2 unused) {
    vec2 pixel = floor(heading * PIXELS), spot = (pixel + 0.5) / PIXELS;
#ifndef MAPPED
    if (soft > 0.0)
        spot = heading;
#endif
    float around = spot.x, up = max(spot.y, 0.5 / PIXELS.y);

    vec2 drifting = vec2(around + wind.x, 1.0 - up);
    vec4 sky = read(sky_a, drifting);
    if (blend > 0.0)
        sky = mix(sky, read(sky_b, drifting), blend);
    float clear = 1.0 - sky.a;
    vec3 seen = mix(sky.rgb, vec3(grey(sky.rgb)) * vec3(0.95, 1.0, 1.06), grade);

    // What isn't there at this hour costs nothing: these are the same for the whole picture.
    float lucky = speck(pixel);
    if (stars > 0.0) {
        float twinkle = 0.7 + 0.3 * sin(time * (1.0 + lucky * 37.0) + lucky * 900.0);
        seen += stars * clear * smoothstep(0.03, 0.25, up) * step(0.9975, lucky) * twinkle * speck(pixel.yx) *
                vec3(0.8, 0.88, 1.0);
    }
    // The moon with a ring of light; clouds hide it.
    if (moon_alpha > 0.0) {
        vec2 from_moon = vec2(apart(around, MOON.x) * 4.0 * cos(MOON.y * 1.5707963), up - MOON.y);
        float near_moon = length(from_moon);
        vec2 on_moon = vec2(from_moon.x, -from_moon.y) / 0.075;
        vec4 disc = textureLod(moon, clamp(on_moon + 0.5, 0.0, 1.0), 0.0);
        seen += moon_alpha * vec3(0.16, 0.2, 0.28) * floor(exp(-near_moon * 9.0) * 12.0) / 12.0 * (0.4 + 0.6 * clear);
        seen = mix(seen, disc.rgb, disc.a * step(length(on_moon), 0.41) * moon_alpha * (0.25 + 0.75 * clear));
    }
    // Where the sun rises or sets, the sky burns in bands.
    float burning = 0.0;
    if (glow_amount > 0.0) {
        float beside = apart(around, SUN.x) * 4.0;
        burning = exp(-beside * beside * 1.6);
        float fire = floor(exp(-up * 7.0) * burning * (0.75 + 0.5 * sky.a) * 14.0 + lucky * 0.7) / 14.0;
        seen = mix(seen, glow_color.rgb, clamp(fire * glow_amount, 0.0, 0.85));
    }

#ifndef MAPPED
    if (veins > 0.0) {
        vec2 above = toward.xz / (max(toward.y, 0.0) + 0.12);
        float vein = branches(above * 0.8 + wind * 9.0) * smoothstep(0.02, 0.2, up);
        seen += veins * vein * vec3(0.35, 1.0, 0.4);
    }
#endif
    vec3 near_ground = mix(haze.rgb, glow_color.rgb, clamp(burning * glow_amount * 0.35, 0.0, 1.0));
    // The thicker the fog, the higher it reaches.
    float thick = floor(exp(-up * min(11.0, 1.0 + view * 24.0)) * 24.0 + lucky * 0.7) / 24.0;
    seen = mix(seen, near_ground, clamp(thick, 0.0, 1.0));
#ifndef MAPPED
    // Lightning outshines whatever lies before it.
    if (bolt.w > 0.0 && bolt.y > 0.0) {
        vec2 inside = vec2(apart(around, bolt.x) / bolt.y + 0.5, 1.0 - up / BOLT_HIGH);
        if (inside.x > 0.0 && inside.x < 1.0 && inside.y > 0.0) {
            vec4 struck = textureLod(bolts, vec2((floor(bolt.z) + inside.x) / 4.0, inside.y), 0.0);
            seen += 2.5 * bolt.w * struck.a * struck.rgb;
        }
        seen += bolt.w * 0.35 * exp(-abs(apart(around, bolt.x)) * 14.0) * vec3(0.6, 1.0, 0.6);
    }
#endif
    // Where the ground ends, fog goes on.
    if (heading.y <= 0.0)
        seen = haze.rgb * 0.89;
    else if (up < STRIP) {
        vec4 strip = textureLod(horizon, vec2(around, 1.0 - up / STRIP), 0.0);
        bool is_lamp = strip.r > 0.9 && strip.g < 0.1;
        float far = is_lamp ? 0.25 : strip.r;
        // Never clearer than the last trees before it.
        vec3 stands = mix(near_ground, horizon_tint.rgb, view * (1.0 - far));
        float dark = 1.0 - smoothstep(0.12, 0.3, grey(haze.rgb));
        stands = mix(stands, vec3(0.95, 0.72, 0.36), is_lamp ? dark * min(view * 2.0, 0.8) : 0.0);
        // Fires are green, and seen by day.
        if (strip.g > 0.9 && strip.r < 0.1)
            stands = mix(vec3(0.8, 0.3, 0.08), vec3(1.0, 0.68, 0.26), speck(pixel + floor(time * 6.0)));
        // Mist lies at its foot.
        stands = mix(haze.rgb * 0.89, stands, smoothstep(-0.004, 0.02, up));
        seen = mix(seen, stands, strip.a);
    }
#ifndef MAPPED
    seen = mix(seen, vec3(0.9, 1.0, 0.9), clamp(flash, 0.0, 1.0));
#endif
    return vec4(seen, 1.0);
}
