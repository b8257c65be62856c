// The land as it looks from the air, worked out for each pixel by the graphics card.

export const GROUND_VERTEX = 'attribute vec2 a; void main() { gl_Position = vec4(a, 0.0, 1.0); }'

/**
 * Draws each district as a patch of ground with an irregular border. The shader's textures: `cellTex` has the biome,
 * flags and town of each district, `farTex` its colour from far away, `markTex` the colour laid over it, `palTex` the
 * colours and kinds of ground of the biomes, and `landTex` the large shapes of the land.
 */
export const GROUND_SHADER = `
#extension GL_OES_standard_derivatives : enable
#ifdef GL_FRAGMENT_PRECISION_HIGH
precision highp float;
#else
precision mediump float;
#endif
uniform vec2 uCenter, uSize;
uniform float uCell, uTex, uR, uMarks;
uniform sampler2D cellTex, farTex, markTex, palTex, landTex;

const vec3 NIGHT = vec3(0.043, 0.039, 0.024);

// The pattern repeats every 289 steps. Otherwise, thousands of districts out, the numbers would be too large to be exact.
float hash(vec2 p) {
  p = fract(mod(p, 289.0) * vec2(123.34, 456.21));
  p += dot(p, p + 45.32);
  return fract(p.x * p.y);
}
float noise(vec2 p) {
  vec2 i = floor(p), f = fract(p);
  f = f * f * (3.0 - 2.0 * f);
  return mix(mix(hash(i), hash(i + vec2(1, 0)), f.x), mix(hash(i + vec2(0, 1)), hash(i + 1.0), f.x), f.y);
}
float fbm3(vec2 p) {
  float sum = 0.0, weight = 0.5;
  for (int i = 0; i < 3; i++) { sum += weight * noise(p); p = p * 2.03 + 17.1; weight *= 0.5; }
  return sum + 0.0625;
}
float fbm4(vec2 p) {
  float sum = 0.0, weight = 0.5;
  for (int i = 0; i < 4; i++) { sum += weight * noise(p); p = p * 2.03 + 17.1; weight *= 0.5; }
  return sum + 0.03125;
}
vec4 cellOf(vec2 c) { return texture2D(cellTex, (c + uR + 0.5) / uTex); }
bool has(vec4 cell, float bit) { return mod(floor(floor(cell.g * 255.0 + 0.5) / bit), 2.0) > 0.5; }
vec4 biome(vec4 cell) { return texture2D(palTex, vec2((floor(cell.r * 255.0 + 0.5) + 0.5) / 32.0, 0.5)); }

vec3 biomeColor(float row) { return texture2D(palTex, vec2((row + 0.5) / 32.0, 0.5)).rgb; }

/** Noise with as much detail as the screen can show. Its largest bumps are this many pixels wide. */
float rugged(vec2 p, float wide) {
  float sum = 0.0, weight = 0.5;
  for (int i = 0; i < 6; i++) {
    sum += weight * (noise(p) - 0.5) * smoothstep(2.0, 6.0, wide);
    p = p * 2.03 + 17.1; weight *= 0.5; wide *= 0.5;
  }
  return sum;
}

/** The average colour of the districts around a place. Each level averages four times as many as the one before. */
vec3 averageOf(vec2 at, float level) {
  vec4 far = texture2D(farTex, at, level);
  return far.rgb / max(far.a, 0.004);
}

struct Country { vec3 ground; float water; };

/** The land seen from far away: the colour of its climate and mountains, and how deep a place lies under water. */
Country country(vec2 w) {
  float square = uTex / 128.0, wide = uCell * square;
  vec2 p = 0.4 * w / square;
  float rough = rugged(p, 2.5 * wide), other = rugged(p + 40.7, 2.5 * wide);
  vec4 more = 6.4 * (texture2D(landTex, (w + uR + 2.4 * square * vec2(rough, other)) / uTex) - 0.5);
  float warm = clamp(0.5 + 0.22 * more.g + 0.35 * other, 0.0, 1.0);
  float green = clamp(0.6 + 0.26 * more.b + 0.7 * rough, 0.0, 1.0);

  vec3 cold = mix(biomeColor(4.0), biomeColor(8.0), smoothstep(0.25, 0.7, green));
  vec3 mild = mix(biomeColor(12.0), biomeColor(13.0), smoothstep(0.45, 0.8, green));
  mild = mix(biomeColor(7.0), mild, smoothstep(0.15, 0.5, green));
  vec3 hot = mix(biomeColor(17.0), biomeColor(23.0), smoothstep(0.45, 0.75, green));
  hot = mix(biomeColor(16.0), hot, smoothstep(0.2, 0.55, green));
  vec3 color = mix(mix(cold, mild, smoothstep(0.2, 0.45, warm)), hot, smoothstep(0.55, 0.8, warm));
  color = mix(mix(biomeColor(3.0), biomeColor(1.0), 0.6 + 1.6 * rough), color, smoothstep(0.02, 0.16, warm));

  // From closer, a few neighbouring districts also show how their colour differs from the land around them.
  if (uCell > 1.0) {
    vec2 at = (w + uR + 1.5 * vec2(noise(0.7 * w), noise(0.7 * w + 7.7)) - 0.75) / uTex;
    float level = log2(uCell) + 1.6;
    vec3 own = averageOf(at, level) - averageOf(at, level + 3.0);
    color += 2.4 * smoothstep(1.0, 3.0, uCell) * (1.0 - 0.8 * color.g) * own;
  }

  float high = more.a + 1.2 * other + 0.8 * abs(rough);
  vec3 rock = mix(vec3(0.4, 0.39, 0.37), vec3(0.62, 0.6, 0.57), 0.5 + rough);
  color = mix(color, mix(rock, vec3(0.95, 0.96, 0.97), smoothstep(1.9, 2.4, high)), smoothstep(1.2, 1.8, high));
  float h = 0.6 * rough + 0.2 * max(high, 0.0);
  color = min(color, 0.9) * clamp(1.0 + 0.9 * (dFdx(h) + dFdy(h)) * wide, 0.72, 1.1);
  // Keeps Genesis, in the middle, on dry land. The closer the view, the smaller the seas: only their lakes are left.
  float water = more.r + 1.3 * rough - 0.75 - 1.6 * exp(-dot(w, w) / (9.0 * square * square));
  return Country(color, water - 2.6 * smoothstep(1.0, 6.0, uCell));
}

/** The night around the land, with a glow of air along its edge. */
vec3 night(vec2 at) {
  float air = texture2D(farTex, at, 4.0).a;
  return NIGHT + vec3(0.2, 0.42, 0.5) * air * air;
}

/** The clouds over districts that have not been read yet. From high up, they look as large on the screen as from near. */
vec3 clouds(vec2 w) {
  w *= min(1.0, uCell / 12.0);
  float cloud = smoothstep(0.34, 0.72, 0.75 * fbm4(0.45 * w + 11.0) + 0.25 * fbm3(1.7 * w + 5.0));
  return mix(vec3(0.3, 0.31, 0.32), vec3(0.74, 0.76, 0.79), cloud) * (0.95 + 0.05 * noise(3.0 * w));
}

/** The colour of a place from so high up that districts are only points. */
vec3 farColor(vec2 w, vec2 at, Country land) {
  vec3 sea = mix(vec3(0.13, 0.36, 0.5), vec3(0.05, 0.17, 0.3), smoothstep(0.1, 1.0, land.water));
  sea = mix(vec3(0.2, 0.52, 0.56), sea, smoothstep(0.0, 0.25, land.water));
  vec3 shore = mix(land.ground, vec3(0.8, 0.74, 0.57), 0.6 * smoothstep(-0.12, -0.02, land.water));
  vec3 color = mix(shore, sea, smoothstep(-0.03, 0.03, land.water));
  vec2 torn = 16.0 * (vec2(noise(0.1 * uCell * w), noise(0.1 * uCell * w + 9.0)) - 0.5) / uCell;
  float known = cellOf(floor(w + torn)).a;
  if (known > 0.25 && known < 0.75) color = clouds(w);
  return mix(night(at), color, texture2D(farTex, at).a);
}

vec3 sea(vec2 w, float coast, float frozen, float hf1, float mottle, float speck) {
  vec3 color = mix(vec3(0.13, 0.36, 0.5), vec3(0.05, 0.17, 0.3), 0.55 + 0.45 * fbm3(0.6 * w + 3.0));
  color = mix(color, vec3(0.2, 0.52, 0.56), smoothstep(0.08, 0.5, coast) * 0.85);
  color = mix(color, vec3(0.78, 0.87, 0.86), smoothstep(0.42, 0.5, coast) * 0.45 * hf1);
  color += 0.035 * (speck - 0.5) + 0.02 * (mottle - 0.5);
  float ice = smoothstep(0.45, 0.62, frozen + (fbm3(1.7 * w + 3.0) - 0.5) * 0.6);
  vec3 floes = mix(vec3(0.2, 0.36, 0.48), vec3(0.62, 0.72, 0.8), smoothstep(0.4, 0.55, noise(4.0 * w)));
  return mix(color, floes, ice * 0.6);
}

/** The colour of one kind of ground; the fourth value says how hilly it is. */
vec4 land(vec2 w, float kind, vec3 base, float hf1, float hf2, float grain, float mottle, float speck) {
  if (kind < 2.5) {
    float crack = hf1 * (1.0 - smoothstep(0.0, 0.045, abs(mix(0.5, noise(5.0 * w + 2.0), hf1) - 0.5)));
    return vec4(min(vec3(1.0), base * mix(0.9, 1.08, grain)) * (1.0 - 0.13 * crack), 0.18);
  }
  if (kind < 3.5)
    return vec4(mix(base * (0.84 + 0.32 * grain), vec3(0.9, 0.92, 0.94), 0.8 * smoothstep(0.6, 0.74, mottle)), 0.3);
  if (kind < 4.5) {
    vec3 color = base * (0.8 + 0.38 * grain);
    color = mix(color, color * vec3(1.12, 1.06, 0.78), 0.55 * smoothstep(0.52, 0.7, mottle));
    return vec4(color * (0.95 + 0.08 * (speck - 0.5)), 0.25);
  }
  if (kind < 5.5) {
    float canopy = mix(0.5, smoothstep(0.38, 0.66, 0.65 * mottle + 0.35 * speck), hf2);
    return vec4(mix(base * 1.3, base * 0.62, canopy) * (0.86 + 0.28 * grain), 0.35);
  }
  if (kind < 6.5) {
    float dunes = mix(0.5, 0.5 + 0.5 * sin(3.2 * (2.3 * w.x + 1.1 * w.y) + 7.0 * grain), hf1);
    return vec4(base * (0.86 + 0.2 * dunes + 0.06 * speck), 0.3);
  }
  if (kind < 7.5)
    return vec4(mix(base * (0.8 + 0.3 * grain), vec3(0.18, 0.31, 0.3), 0.75 * smoothstep(0.6, 0.7, mottle)), 0.12);
  if (kind < 8.5) {
    vec3 rock = mix(vec3(0.4, 0.39, 0.37), vec3(0.62, 0.6, 0.57), grain);
    return vec4(mix(rock, vec3(0.95, 0.96, 0.97), smoothstep(0.5, 0.64, grain + (mottle - 0.5) * 0.45 + 0.08)), 1.0);
  }
  return vec4(vec3(0.56, 0.53, 0.46) * (0.92 + 0.12 * grain), 0.08);
}

/** Adds old walls, and the roofs of towns. The larger the town, the more roofs. */
vec3 built(vec2 w, vec4 cell, vec3 color, float hf2) {
  if (has(cell, 16.0) && uCell >= 8.0) {
    vec2 block = floor(w * 6.0), at = fract(w * 6.0);
    bool inside = max(abs(at.x - 0.5), abs(at.y - 0.5)) < 0.39;
    if (hash(block + 5.3) >= 0.82 && inside) color = mix(color, vec3(0.8, 0.75, 0.62), 0.75);
  }
  float tier = floor(cell.b * 255.0 / 32.0 + 0.01);
  if (tier >= 1.0 && uCell >= 7.0) {
    vec2 house = floor(w * 10.0), at = fract(w * 10.0);
    bool inside = max(abs(at.x - 0.5), abs(at.y - 0.5)) < 0.32;
    vec3 roof = hash(house + 71.9) >= 0.6 ? vec3(0.62, 0.4, 0.33) : vec3(0.74, 0.7, 0.64);
    if (hash(house + 13.7) >= 1.0 - 0.04 * tier && inside) color = mix(color, roof, 0.8 * hf2);
  }
  return color;
}

/** How much of the land around is dry, from 0 to 1. */
float widely(vec2 w, float own) {
  vec2 corner = floor(w - 0.5), f = fract(w - 0.5), g = 1.0 - f;
  vec4 x = vec4(g.x * g.x * g.x, 4.0 - 3.0 * f.x * f.x * (1.0 + g.x), 4.0 - 3.0 * g.x * g.x * (1.0 + f.x), f.x * f.x * f.x);
  vec4 y = vec4(g.y * g.y * g.y, 4.0 - 3.0 * f.y * f.y * (1.0 + g.y), 4.0 - 3.0 * g.y * g.y * (1.0 + f.y), f.y * f.y * f.y);
  float dry = 0.0;
  for (int j = 0; j < 4; j++) for (int i = 0; i < 4; i++) {
    vec4 cell = cellOf(corner + vec2(i, j) - 1.0);
    dry += x[i] * y[j] / 36.0 * (cell.a < 0.75 ? own : has(cell, 1.0) ? 0.0 : 1.0);
  }
  return dry;
}

vec3 nearColor(vec2 w, vec2 at, Country around) {
  float hf1 = smoothstep(3.0, 10.0, uCell), hf2 = smoothstep(6.0, 18.0, uCell), hf3 = smoothstep(14.0, 36.0, uCell);
  vec2 p = w + 0.42 * (vec2(fbm3(0.9 * w), fbm3(0.9 * w + vec2(31.7, 11.3))) - 0.5)
    + 0.12 * (vec2(noise(3.1 * w), noise(3.1 * w + 7.7)) - 0.5);
  vec2 home = floor(p), picked = home, next = home;
  float first = 9.0, second = 9.0;
  for (int j = -1; j <= 1; j++) for (int i = -1; i <= 1; i++) {
    vec2 c = home + vec2(i, j);
    float d = distance(p, c + 0.5 + (vec2(hash(c), hash(c + 31.7)) - 0.5) * 0.7);
    if (d < first) { second = first; next = picked; first = d; picked = c; }
    else if (d < second) { second = d; next = c; }
  }
  vec4 cell = cellOf(picked);
  if (cell.a < 0.25) return night(at);
  if (cell.a < 0.75) return clouds(w);

  // The four nearest districts decide where the coast runs.
  float own = has(cell, 1.0) ? 0.0 : 1.0, coast = 0.0, frozen = 0.0, best = 0.0;
  vec4 shore = cell;
  vec2 corner = floor(w - 0.5), f = fract(w - 0.5);
  f = f * f * (3.0 - 2.0 * f);
  for (int j = 0; j <= 1; j++) for (int i = 0; i <= 1; i++) {
    vec4 other = cellOf(corner + vec2(i, j));
    float weight = (i == 0 ? 1.0 - f.x : f.x) * (j == 0 ? 1.0 - f.y : f.y);
    bool isRead = other.a > 0.75;
    float dry = isRead ? (has(other, 1.0) ? 0.0 : 1.0) : own;
    coast += weight * dry;
    if (isRead && dry > 0.5 && weight > best) { best = weight; shore = other; }
    float row = floor(other.r * 255.0 + 0.5);
    if (isRead && dry < 0.5 && row > 0.5 && row < 5.5) frozen += weight;
  }
  coast += (fbm3(2.2 * w + 9.0) - 0.5) * mix(0.3, 0.75, hf1);
  // Districts that are only a few pixels wide blend into the land around them. Only lakes next to other lakes stay visible.
  float soften = 1.0 - smoothstep(18.0, 26.0, uCell);
  if (soften > 0.0) {
    float lone = 0.12 * (1.0 - smoothstep(4.0, 12.0, uCell)) + 0.5 * (fbm3(0.8 * w + 9.0) - 0.5);
    coast = mix(coast, widely(w, own) + lone - 0.9 * smoothstep(-0.4, 0.4, around.water), soften);
    frozen *= smoothstep(4.0, 10.0, uCell);
  }
  bool isLand = coast > 0.5;
  if (isLand && own < 0.5) { if (best > 0.0) cell = shore; else isLand = false; }

  float grain = mix(0.5, fbm4(2.6 * w), hf1), mottle = mix(0.5, fbm3(8.0 * w + 7.0), hf2);
  float speck = mix(0.5, noise(14.0 * w), hf3);
  if (!isLand) return sea(w, coast, frozen, hf1, mottle, speck);

  vec4 ground = biome(cell);
  float kind = has(cell, 2.0) ? 8.0 : has(cell, 8.0) ? 9.0 : floor(ground.a * 255.0 / 16.0 + 0.5);
  vec4 beside = cellOf(next);
  vec3 base = ground.rgb;
  if (beside.a > 0.75 && !has(beside, 1.0))
    base = mix(base, biome(beside).rgb, 0.5 * (1.0 - smoothstep(0.0, 0.3, second - first)));
  vec4 made = land(w, kind, base, hf1, hf2, grain, mottle, speck);
  vec3 color = made.rgb;
  if (kind > 2.5 && (kind < 7.5 || kind > 8.5))
    color = mix(color, vec3(0.8, 0.74, 0.57), 0.7 * (1.0 - smoothstep(0.5, 0.6, coast)));
  color *= 1.0 - 0.1 * (1.0 - smoothstep(0.0, 0.05, second - first)) * hf2;
  // Light comes from the north-west.
  float h = fbm3(1.4 * w + 5.0);
  color *= clamp(1.0 + 0.55 * (dFdx(h) + dFdy(h)) * made.a * hf1 * uCell, 0.72, 1.22);
  color = built(w, cell, color, hf2);

  return mix(color, around.ground, soften * mix(0.94, 0.8, smoothstep(8.0, 20.0, uCell)));
}

void main() {
  vec2 w = (vec2(gl_FragCoord.x, uSize.y - gl_FragCoord.y) - uSize / 2.0) / uCell + uCenter;
  vec2 at = (w + uR) / uTex;
  float detail = smoothstep(1.2, 4.0, uCell);
  // Call each function in only one place: the graphics card's compiler copies its whole code into every call.
  Country land = Country(NIGHT, -9.0);
  if (uCell < 26.0) land = country(w);
  vec3 color = NIGHT;
  if (detail < 0.999) color = farColor(w, at, land);
  if (detail > 0.001) color = mix(color, nearColor(w, at, land), detail);

  if (uMarks > 0.5) {
    vec4 mark = texture2D(markTex, detail > 0.999 ? (floor(w) + uR + 0.5) / uTex : at);
    float strength = clamp(mark.a, 0.0, 1.0) * mix(1.0, 0.6, smoothstep(4.0, 20.0, uCell));
    if (mark.a > 0.002) color = mix(color, min(mark.rgb / mark.a, 1.0), strength);
  }
  gl_FragColor = vec4(color, 1.0);
}`
