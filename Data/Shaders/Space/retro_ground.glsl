// The ground of a place: its own soil, and roads where a mask over the whole room says so. It fills half of the picture
// in every frame, so it reads few pictures and makes much of few random fields.
uniform sampler2D mask;      // hard
uniform sampler2D asphalt;   // hard repeated
uniform sampler2D dirt;      // hard repeated
uniform vec2 area_size;      // 100 100
uniform float snow_amount;
uniform float wet_amount;    // 0.6
uniform vec4 ash_tint;       // 1 1 1 1
uniform float shade_amount;

// Metres that one picture covers, and pixels in a metre.
const float TILE = 3.0, PIXELS = 32.0;

vec4 paint(vec2 at) {
    vec2 spot = place.xz;
    vec2 pixel = floor(spot * PIXELS) / PIXELS;
    // Soft fields of several sizes: edges crumble, and no two metres are alike.
    float broad = noise(pixel * 0.11), middle = noise(pixel * 0.43), fine = noise(pixel * 1.9), grain = speck(pixel);

    // The same picture lies another way in patches, so that it isn't seen to repeat.
    vec2 tile = middle * 0.8 + grain * 0.2 < 0.5 ? spot / TILE : spot.yx / TILE + 0.37;
    vec3 soil = texture(dirt, tile).rgb * (0.94 + 0.34 * broad);
    vec3 paving = texture(asphalt, spot / TILE).rgb * (0.92 + 0.3 * broad);

    // Up to half a metre beside the place, for a ragged edge.
    vec2 inside = (spot + (vec2(fine, middle) - 0.5) * 0.9 + (grain - 0.5) * 0.16) / area_size;
    vec2 within = step(vec2(0.0), inside) * step(inside, vec2(1.0));
    vec2 sown = textureLod(mask, inside, 0.0).ra;
    float road = sown.x * within.x * within.y;
    float lawn = step(sown.y, 0.75) * within.x * within.y;
    // Beside the road and on paths the soil is trodden bare; wheels brought mud onto the asphalt.
    float trodden = smoothstep(0.1, 0.3, road);
    soil = mix(soil, vec3(grey(soil)) * mix(vec3(1.06, 0.95, 0.82), vec3(0.86, 0.92, 0.6), lawn),
               max(trodden * 0.7, lawn));
    float paved = step(0.55, road) * (1.0 - lawn);
    float muddy = smoothstep(0.5, 0.75, middle * 0.6 + fine * 0.4);
    vec3 ground = mix(soil, mix(paving, soil, muddy * 0.5), paved);

    // Puddles lie in the hollows of roads, and show the sky to who looks along them.
    if (wet_amount > 0.0) {
        float hollow = (1.0 - broad) * 0.45 + middle * 0.4 + fine * 0.15;
        float wet = wet_amount * smoothstep(0.4, 0.7, hollow);
        ground *= 1.0 - 0.3 * wet;
        float along = 1.0 - clamp(-toward.y, 0.0, 1.0);
        vec3 mirror = mix(ground * 0.6 + 0.05, vec3(0.6, 0.64, 0.65), 0.08 + 0.92 * along * along * along);
        // Drops strike them when it rains.
        float drop = speck(floor(spot * 14.0) + floor(time * 9.0));
        mirror += step(1.02 - 0.04 * wet_amount, drop) * 0.16;
        ground = mix(ground, mirror, wet_amount * trodden * step(0.72 - 0.15 * wet_amount, hollow));
    }

    // Snow: fresh, trodden where people go, and earth only where wheels dug through it.
    float snowy = 0.0;
    if (snow_amount > 0.0) {
        float worn = max(paved, trodden * 0.8) + fine * 0.5 + middle * 0.7;
        float pressed = step(1.25, worn), dug = step(1.62, worn);
        vec3 snow = mix(vec3(0.82, 0.84, 0.87), vec3(0.65, 0.68, 0.72), pressed) * (0.92 + 0.04 * grain + 0.1 * broad);
        snowy = snow_amount * (1.0 - dug);
        ground = mix(ground, snow, snowy);
    }

    // What the sun doesn't reach, in dotted steps; and the dirt at the feet of walls.
    vec2 within_room = step(vec2(0.0), spot) * step(spot, area_size);
    // On grass and clods no shadow ends along a ruler.
    vec2 uneven = spot + (vec2(fine, middle) - 0.5) * 0.4 + (grain - 0.5) * 0.12;
    vec2 dark = textureLod(mask, uneven / area_size, 0.0).gb * within_room.x * within_room.y;
    float shade = floor(dark.x * shade_amount * 4.0 + grain * 0.8) / 4.0;
    // The sun is warm, but for snow, which would turn into cream; and shadows have the colour of the sky.
    vec3 sunlit = mix(vec3(1.0), vec3(1.13, 1.07, 0.96), shade_amount * (1.0 - snowy));
    vec3 shaded = mix(vec3(0.64, 0.7, 0.82), vec3(0.74, 0.79, 0.86), snowy);
    ground *= mix(sunlit, shaded, clamp(shade, 0.0, 1.0));
    ground *= 1.0 - 0.45 * floor(dark.y * 4.0 + grain) / 4.0;
    return vec4(ground * ash_tint.rgb, 1.0) * tint;
}
