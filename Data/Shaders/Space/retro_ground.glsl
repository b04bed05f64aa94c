// The ground of a place: its own soil, and roads where a mask over the whole room says so. Seen in texels of 3 cm.
uniform sampler2D mask;      // smooth
uniform sampler2D asphalt;   // hard repeated
uniform sampler2D dirt;      // hard repeated
uniform vec2 area_size;      // 100 100
uniform float snow_amount;
uniform float snow_base;
uniform float wet_amount;    // 0.6
uniform vec4 ash_tint;       // 1 1 1 1

// Metres that one picture covers.
const float TILE = 3.0;

vec4 paint(vec2 at) {
    vec2 spot = place.xz;
    vec2 texel = floor(spot * 32.0) / 32.0;
    // Soft fields of several sizes: edges crumble, and no two metres are alike.
    float broad = noise(texel * 0.11), fine = noise(texel * 1.3), grain = noise(texel * 6.0);

    vec3 soil = texture(dirt, spot / TILE).rgb;
    vec3 other = texture(dirt, spot.yx / (TILE * 1.37) + 0.37).rgb;
    soil = mix(soil, other, step(0.5, noise(texel * 0.35) * 0.7 + grain * 0.3));
    soil *= 0.86 + 0.3 * broad;

    vec2 inside = spot / area_size;
    vec2 within = step(vec2(0.0), inside) * step(inside, vec2(1.0));
    float road = texture(mask, clamp(inside, 0.0, 1.0)).r * within.x * within.y;
    float crumbled = road + (fine * 0.6 + grain * 0.4 - 0.5) * 0.5;
    // Beside the road and on paths the soil is trodden bare.
    float trodden = smoothstep(0.12, 0.3, crumbled);
    soil = mix(soil, vec3(grey(soil)) * vec3(1.08, 0.98, 0.86) * 0.92, trodden * 0.75);
    vec3 paving = texture(asphalt, spot / TILE).rgb * (0.82 + 0.3 * broad);
    float paved = step(0.52, crumbled);
    // Mud that wheels brought along.
    float muddy = smoothstep(0.55, 0.8, noise(texel * 0.5) * 0.75 + fine * 0.25);
    vec3 ground = mix(soil, mix(paving, soil, muddy * 0.55), paved);

    // Puddles lie in the hollows, and show the sky to who looks along them.
    float hollow = noise(texel * 0.27 + 9.0) * 0.75 + fine * 0.25;
    float wet = wet_amount * smoothstep(0.35, 0.75, hollow);
    ground *= 1.0 - 0.3 * wet;
    float puddle = wet_amount * step(0.74, hollow) * smoothstep(0.12, 0.4, road);
    float along = 1.0 - clamp(-toward.y, 0.0, 1.0);
    ground = mix(ground, mix(vec3(0.1, 0.11, 0.11), vec3(0.5, 0.53, 0.54), along * along * along), puddle);

    // Snow lies everywhere but where it was driven off.
    float driven = paved * smoothstep(0.4, 0.6, fine * 0.5 + grain * 0.2 + broad * 0.4);
    float snow = snow_amount * step(driven * 0.8, snow_base + 0.35 * grain);
    ground = mix(ground, vec3(0.78, 0.82, 0.88) * (0.88 + 0.12 * grain + 0.08 * broad), snow);
    return vec4(ground * ash_tint.rgb, 1.0) * tint;
}
