/*
 * Pictures that were uploaded have their first row at the top, what was drawn here has it at the bottom: `cropped` turns
 * the former the right way up.
 */

export const VERTEX_SHADER = `#version 300 es
layout(location = 0) in vec2 aPosition;
out vec2 vUv;
void main() {
  gl_Position = vec4(aPosition, 0.0, 1.0);
  vUv = aPosition * 0.5 + 0.5;
}`;

/**
 * GLSL wants the version directive before anything else, so each shader that uses this text has it
 * directly after the opening backtick. `cropped` flips first and then scales and shifts: (0.25,
 * 0.75) with scale (0.5, 1) and offset (0.25, 0) becomes (0.375, 0.25). The weights in `luma` add
 * up to 1, so a grey keeps its own value and its `chroma` is zero. `chroma` gives the blue
 * difference first and the red one second; pure red comes to about (-0.12, 0.56). The constants
 * that are compared with it, such as the skin colour in the composite shader, depend on that
 * order.
 */
const HEAD = `#version 300 es
precision highp float;
in vec2 vUv;
out vec4 drawn;
vec2 cropped(vec2 uv, vec2 scale, vec2 offset) { return vec2(uv.x, 1.0 - uv.y) * scale + offset; }
float luma(vec3 colour) { return dot(colour, vec3(0.2126, 0.7152, 0.0722)); }
vec2 chroma(vec3 colour) { return (colour.br - luma(colour)) * vec2(0.5643, 0.7133); }
`;

/**
 * Copies a cut-out of an uploaded picture into whatever is being drawn to, and turns it upright on
 * the way. With scale (0.75, 1) and offset (0.125, 0) the target's left and right edges read at
 * 0.125 and 0.875, so the middle three quarters fill the width, while the target's top edge reads
 * the picture's first row. Scale (1, 1) with offset (0, 0) only flips. The result has its first
 * row at the bottom, so a later pass must read it with plain `vUv`; going through `cropped` again
 * would turn it upside down. Nothing here clamps, so scale and offset have to stay inside the
 * picture.
 */
export const RESAMPLE_SHADER = `${HEAD}
uniform sampler2D uTex;
uniform vec2 uScale, uOffset;
void main() { drawn = texture(uTex, cropped(vUv, uScale, uOffset)); }`;

/** Nine weights of a bell curve, folded into five reads between two pixels each. */
export const BLUR_SHADER = `${HEAD}
uniform sampler2D uTex;
uniform vec2 uDir;
void main() {
  drawn = texture(uTex, vUv) * 0.227027
    + (texture(uTex, vUv + uDir * 1.3846) + texture(uTex, vUv - uDir * 1.3846)) * 0.316216
    + (texture(uTex, vUv + uDir * 3.2308) + texture(uTex, vUv - uDir * 3.2308)) * 0.070270;
}`;

/** Steadies the mask while nothing moves, and lets it follow at once what does. */
export const STABILISE_SHADER = `${HEAD}
uniform sampler2D uNewMask, uPrevMask, uCamLow, uPrevCamLow;
uniform bool uFirst;
uniform vec2 uMaskTexel;
void main() {
  vec2 uv = vec2(vUv.x, 1.0 - vUv.y);
  float c0 = texture(uNewMask, uv).r;

  // The edge moves inwards, or a rim of the room would stay around the person.
  float nMin = c0;
  for (int side = 0; side < 8; side++) {
    float angle = float(side) * 0.78539816;
    nMin = min(nMin, texture(uNewMask, uv + vec2(cos(angle), sin(angle)) * 0.32 * uMaskTexel).r);
  }
  float n = mix(nMin, c0, smoothstep(0.65, 0.95, c0));

  if (!uFirst) {
    float p = texture(uPrevMask, vUv).r;
    float camDiff = length(texture(uCamLow, uv).rgb - texture(uPrevCamLow, uv).rgb);
    float gate = max(smoothstep(0.025, 0.11, camDiff), smoothstep(0.16, 0.42, abs(n - p)));
    n = mix(p, n, mix(0.28, 1.0, gate));
  }
  drawn = vec4(n, n, n, 1.0);
}`;

/** Fits the mask's coarse edge to the edges in the camera's picture. */
export const REFINE_SHADER = `${HEAD}
uniform sampler2D uMask, uCam;
uniform vec2 uCamScale, uCamOffset, uStepUv;

const vec3 TAPS[12] = vec3[12](
  vec3(2.5, 0.0, 0.90), vec3(-2.5, 0.0, 0.90), vec3(0.0, 2.5, 0.90), vec3(0.0, -2.5, 0.90),
  vec3(4.5, 4.5, 0.68), vec3(-4.5, 4.5, 0.68), vec3(4.5, -4.5, 0.68), vec3(-4.5, -4.5, 0.68),
  vec3(8.5, 0.0, 0.42), vec3(-8.5, 0.0, 0.42), vec3(0.0, 8.5, 0.42), vec3(0.0, -8.5, 0.42)
);

vec3 seen(vec2 uv) {
  vec3 colour = texture(uCam, cropped(uv, uCamScale, uCamOffset)).rgb;
  return vec3(luma(colour), chroma(colour));
}

void main() {
  float here = texture(uMask, vUv).r;
  float above = texture(uMask, vUv + vec2(0.0, 0.012)).r;
  float below = texture(uMask, vUv - vec2(0.0, 0.012)).r;
  float right = texture(uMask, vUv + vec2(0.010, 0.0)).r;
  float left = texture(uMask, vUv - vec2(0.010, 0.0)).r;
  float least = min(here, min(min(above, below), min(left, right)));
  float most = max(here, max(max(above, below), max(left, right)));

  float alpha;
  if (least > 0.97) alpha = 1.0;
  else if (most < 0.03) alpha = 0.0;
  else {
    vec3 reference = seen(vUv);
    float sum = here;
    float weights = 1.0;
    for (int tap = 0; tap < 12; tap++) {
      vec2 at = clamp(vUv + TAPS[tap].xy * uStepUv, 0.001, 0.999);
      vec3 d = seen(at) - reference;
      float weight = TAPS[tap].z
        * exp(-d.x * d.x / (2.0 * 0.065 * 0.065) - dot(d.yz, d.yz) / (2.0 * 0.045 * 0.045));
      sum += texture(uMask, at).r * weight;
      weights += weight;
    }
    alpha = smoothstep(0.20, 0.82, sum / weights);
  }
  drawn = vec4(alpha, alpha, alpha, 1.0);
}`;

/**
 * Blends person over background by the refined mask and dims last, so both darken alike. The plain
 * path returns before mask or background is read. `uBgIsFbo` tells a background drawn here, read
 * as it is, from an uploaded one, which needs flipping and cropping. Edge colours are cleaned
 * before tint and light are added, as that step compares raw camera colours. It solves cam = a *
 * person + (1 - a) * room: with a 0.5, cam 0.6 and room 0.4 the person is 0.8, before the clamp to
 * nearby colours. The divisor's floor of 0.25 keeps faint edges from exploding.
 */
export const COMPOSITE_SHADER = `${HEAD}
uniform sampler2D uCam, uAlpha, uBg, uBgLow;
uniform bool uBgIsFbo, uPlain;
uniform vec2 uCamScale, uCamOffset, uBgScale, uBgOffset, uStepUv;
uniform vec3 uTint;
uniform float uAmbient, uWrap, uDim;

vec3 camera(vec2 uv) { return texture(uCam, cropped(uv, uCamScale, uCamOffset)).rgb; }
float alphaAt(vec2 uv) { return texture(uAlpha, uv).r; }
vec2 inside(vec2 uv) { return clamp(uv, 0.001, 0.999); }

/** Takes the colour of the old background out of the person's edge. */
vec3 decontaminated(vec3 cam, float a) {
  vec2 x = vec2(3.0 * uStepUv.x, 0.0);
  vec2 y = vec2(0.0, 3.0 * uStepUv.y);
  vec2 g = vec2(alphaAt(vUv + x) - alphaAt(vUv - x), alphaAt(vUv + y) - alphaAt(vUv - y));
  if (length(g) <= 0.001) return cam;
  vec2 dir = normalize(g);

  vec3 fIn = cam;
  vec3 bOut = cam;
  float bestA = a;
  float lowestA = a;
  for (int k = 1; k <= 3; k++) {
    vec2 away = dir * 3.0 * float(k) * uStepUv;
    vec2 inwards = inside(vUv + away);
    vec2 outwards = inside(vUv - away);
    float aIn = alphaAt(inwards);
    float aOut = alphaAt(outwards);
    if (aIn > bestA) { bestA = aIn; fIn = camera(inwards); }
    if (aOut < lowestA) { lowestA = aOut; bOut = camera(outwards); }
  }
  vec3 unmixed = (cam - (1.0 - a) * bOut) / max(a, 0.25);
  unmixed = clamp(unmixed, max(min(cam, fIn) - 0.03, 0.0), min(max(cam, fIn) + 0.03, 1.0));
  float strength = smoothstep(0.60, 0.92, bestA) * (1.0 - smoothstep(0.72, 0.96, a));
  return mix(cam, mix(unmixed, fIn, 0.45), strength);
}

/** Gives the person a little of the room's colour, but no other brightness, and skin the least of it. */
vec3 harmonised(vec3 fg) {
  float Y0 = luma(fg);
  vec2 fromSkin = (chroma(fg) - vec2(-0.045, 0.095)) / vec2(0.065, 0.085);
  float skin = exp(-0.5 * dot(fromSkin, fromSkin)) * smoothstep(0.04, 0.14, Y0);
  vec3 tint = clamp(uTint / max(luma(uTint), 0.05), 0.75, 1.25);
  vec3 tinted = mix(fg, fg * tint, uAmbient * (1.0 - 0.65 * skin));
  return clamp(tinted * Y0 / max(luma(tinted), 0.0001), 0.0, 1.0);
}

void main() {
  vec3 cam = camera(vUv);
  if (uPlain) {
    drawn = vec4(clamp(cam * (1.0 - uDim), 0.0, 1.0), 1.0);
    return;
  }
  float a = alphaAt(vUv);
  vec3 bg = texture(uBg, uBgIsFbo ? vUv : cropped(vUv, uBgScale, uBgOffset)).rgb;
  vec3 fg = cam;
  if (a > 0.02 && a < 0.96) fg = decontaminated(cam, a);
  if (uAmbient > 0.001) fg = harmonised(fg);
  if (uWrap > 0.001) {
    vec3 bgLow = texture(uBgLow, vUv).rgb;
    float rim = pow(1.0 - a, 1.4) * smoothstep(0.02, 0.38, a) * 2.1;
    float excess = smoothstep(0.02, 0.45, luma(bgLow - fg));
    fg = mix(fg, bgLow, clamp(uWrap * 0.70 * rim * excess, 0.0, 0.35));
  }
  drawn = vec4(clamp(mix(bg, fg, a) * (1.0 - uDim), 0.0, 1.0), 1.0);
}`;
