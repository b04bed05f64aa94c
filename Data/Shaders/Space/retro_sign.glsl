// Letters on boards. From afar several of their pixels fall into one of the screen: all of them count, and ink more than
// the board behind it, so that no stroke is lost.
vec4 paint(vec2 at) {
    vec2 across = dFdx(at) / 3.0, down = dFdy(at) / 3.0;
    vec4 ink = vec4(0.0);
    for (int y = -1; y <= 1; y++)
        for (int x = -1; x <= 1; x++) {
            vec4 seen = picture(at + float(x) * across + float(y) * down);
            ink += vec4(seen.rgb * seen.a, seen.a);
        }
    return vec4(ink.rgb / max(ink.a, 0.01), min(ink.a / 6.5, 1.0)) * tint;
}
