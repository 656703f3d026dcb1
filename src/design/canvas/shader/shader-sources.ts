import { SHADER_PRESETS } from "@shared/design/types";

const SHADER_VERTEX_SOURCE = `
attribute vec2 a_position;
void main() { gl_Position = vec4(a_position, 0.0, 1.0); }`;

const SHADER_FRAGMENT_SOURCE = `
precision highp float;
uniform vec2 u_res;
uniform float u_time, u_preset, u_count, u_scale, u_intensity;
uniform vec3 u_c0, u_c1, u_c2, u_c3;

float hash(vec2 p) {
  p = fract(p * vec2(123.34, 456.21));
  p += dot(p, p + 45.32);
  return fract(p.x * p.y);
}

float valueNoise(vec2 p) {
  vec2 cell = floor(p);
  vec2 f = smoothstep(0.0, 1.0, fract(p));
  float below = mix(hash(cell), hash(cell + vec2(1.0, 0.0)), f.x);
  float above = mix(hash(cell + vec2(0.0, 1.0)), hash(cell + vec2(1.0, 1.0)), f.x);
  return mix(below, above, f.y);
}

float fractalNoise(vec2 p) {
  float sum = 0.0;
  float amplitude = 0.5;
  for (int octave = 0; octave < 5; octave++) {
    sum += amplitude * valueNoise(p);
    p = p * 2.03 + 17.0;
    amplitude *= 0.5;
  }
  return sum;
}

vec3 ramp(float v) {
  v = clamp(v, 0.0, 1.0) * (u_count - 1.0);
  vec3 color = mix(u_c0, u_c1, clamp(v, 0.0, 1.0));
  color = mix(color, u_c2, clamp(v - 1.0, 0.0, 1.0));
  return mix(color, u_c3, clamp(v - 2.0, 0.0, 1.0));
}

float weight(vec2 p, vec2 center) {
  return 1.0 / (dot(p - center, p - center) + 0.02);
}

vec3 blob(vec3 below, vec3 color, vec2 p, vec2 center, float radius) {
  return mix(below, color, (1.0 - smoothstep(0.0, radius, distance(p, center))) * (0.45 + 0.55 * u_intensity));
}

vec3 mesh(vec2 uv, float t) {
  uv += u_intensity * 0.12 * vec2(sin(5.0 * u_scale * uv.y + 0.8 * t), cos(4.0 * u_scale * uv.x - 0.7 * t));
  float w0 = weight(uv, vec2(0.2 + 0.15 * sin(0.5 * t), 0.25 + 0.15 * cos(0.63 * t)));
  float w1 = weight(uv, vec2(0.8 + 0.12 * cos(0.41 * t), 0.2 + 0.18 * sin(0.57 * t)));
  float w2 = weight(uv, vec2(0.75 + 0.15 * sin(0.37 * t + 1.0), 0.8 + 0.12 * cos(0.52 * t)));
  float w3 = weight(uv, vec2(0.2 + 0.14 * cos(0.45 * t + 2.0), 0.78 + 0.15 * sin(0.39 * t)));
  return (u_c0 * w0 + u_c1 * w1 + u_c2 * w2 + u_c3 * w3) / (w0 + w1 + w2 + w3);
}

vec3 grain(vec2 uv, float t) {
  vec3 color = ramp(0.6 * uv.x + 0.4 * (1.0 - uv.y) + 0.08 * sin(0.6 * t + 3.0 * u_scale * uv.x));
  return color + (hash(floor(gl_FragCoord.xy) + fract(7.0 * t) * 113.0) - 0.5) * u_intensity * 0.35;
}

vec3 waves(vec2 uv, vec2 p, float t) {
  float wave = 0.5 * sin(3.0 * p.x + t) + 0.25 * sin(5.7 * p.x - 1.3 * t);
  return ramp(0.5 + 0.5 * sin(3.14159 * (2.0 * u_scale * uv.y + wave * (0.2 + u_intensity))));
}

vec3 aurora(vec2 uv, float aspect, float t) {
  vec2 q = vec2(uv.x * aspect, uv.y);
  float r = 0.6 / u_scale;
  vec3 color = blob(u_c0, u_c1, q, vec2(aspect * (0.5 + 0.35 * sin(0.31 * t)), 0.5 + 0.3 * cos(0.27 * t)), r);
  color = blob(color, u_c2, q, vec2(aspect * (0.5 + 0.4 * cos(0.23 * t + 1.7)), 0.5 + 0.35 * sin(0.35 * t + 0.4)), 0.9 * r);
  return blob(color, u_c3, q, vec2(aspect * (0.5 + 0.3 * sin(0.19 * t + 3.1)), 0.5 + 0.3 * sin(0.29 * t + 2.2)), 0.8 * r);
}

vec3 clouds(vec2 p, float t) {
  vec2 q = 2.0 * p;
  float n = fractalNoise(q + vec2(0.15, 0.1) * t);
  return ramp(1.4 * fractalNoise(q + n * (1.0 + 3.0 * u_intensity) + vec2(-0.12, 0.08) * t) - 0.2);
}

void main() {
  vec2 uv = gl_FragCoord.xy / u_res;
  float aspect = u_res.x / max(u_res.y, 1.0);
  vec2 p = vec2(uv.x * aspect, uv.y) * u_scale;
  vec3 color;
  if (u_preset < 0.5) color = mesh(uv, u_time);
  else if (u_preset < 1.5) color = grain(uv, u_time);
  else if (u_preset < 2.5) color = waves(uv, p, u_time);
  else if (u_preset < 3.5) color = aurora(uv, aspect, u_time);
  else color = clouds(p, u_time);
  gl_FragColor = vec4(clamp(color, 0.0, 1.0), 1.0);
}`;

export const SHADER_SOURCES = {
  vertex: SHADER_VERTEX_SOURCE,
  fragment: SHADER_FRAGMENT_SOURCE,
  /** The presets. The index of a preset is the value of the shader's `u_preset`. */
  presets: SHADER_PRESETS,
};

export type ShaderSources = typeof SHADER_SOURCES;
