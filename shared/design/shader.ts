import { clamp } from "../values/clamp";
import { isRecord } from "../values/is-record";
import { type DesignShader, SHADER_PRESETS } from "./types";
import { arrayOrEmpty, isFiniteNumber, optionOrUndefined, roundTo } from "./values";

export const SHADER_LIMITS = {
  speed: { min: 0, max: 3, fallback: 1 },
  scale: { min: 0.2, max: 4, fallback: 1 },
  intensity: { min: 0, max: 1, fallback: 0.5 },
} as const;

const MAX_COLORS = 4;

/** Normalises a shader fill by replacing invalid colours and settings. Returns undefined if the preset is unknown. */
export function normalizeShader(raw: unknown): DesignShader | undefined {
  if (!isRecord(raw)) return undefined;
  const preset = optionOrUndefined(SHADER_PRESETS, raw.preset);
  if (!preset) return undefined;
  const [first = "#000000", second = "#ffffff", ...others] = arrayOrEmpty(raw.colors).flatMap((c) => hexColor(c) ?? []);
  return {
    preset,
    colors: [first, second, ...others].slice(0, MAX_COLORS),
    speed: clampSetting(raw.speed, "speed"),
    scale: clampSetting(raw.scale, "scale"),
    intensity: clampSetting(raw.intensity, "intensity"),
  };
}

/** Converts a colour of three or six hexadecimal digits to lower-case "#rrggbb". */
export function hexColor(raw: unknown): string | undefined {
  const color = typeof raw === "string" ? raw.trim().toLowerCase() : "";
  if (/^#[0-9a-f]{6}$/.test(color)) return color;
  return /^#[0-9a-f]{3}$/.test(color) ? color.replace(/\w/g, "$&$&") : undefined;
}

/** Returns the `background-image` that replaces a shader wherever it cannot run; "" if the value is no shader. */
export function shaderFallback(raw: unknown): string {
  const shader = normalizeShader(raw);
  if (!shader) return "";
  const [base, second, third = second, fourth = base] = shader.colors;
  switch (shader.preset) {
    case "mesh":
    case "aurora":
      return [
        `radial-gradient(at 18% 22%, ${second} 0px, transparent 55%)`,
        `radial-gradient(at 82% 18%, ${third} 0px, transparent 55%)`,
        `radial-gradient(at 78% 82%, ${fourth} 0px, transparent 55%)`,
        `linear-gradient(${base}, ${base})`,
      ].join(", ");
    case "waves":
      return `linear-gradient(180deg, ${shader.colors.join(", ")})`;
    case "grain":
    case "noise":
      return `linear-gradient(135deg, ${shader.colors.join(", ")})`;
  }
}

/** Returns the value of the `data-shader` attribute; "" if the value is no shader. */
export function shaderToText(raw: unknown): string {
  const shader = normalizeShader(raw);
  return shader ? [shader.preset, shader.speed, shader.scale, shader.intensity, ...shader.colors].join(" ") : "";
}

export function shaderFromText(text: string | undefined): DesignShader | undefined {
  const [preset, speed, scale, intensity, ...colors] = text?.trim().split(/\s+/) ?? [];
  return normalizeShader({ preset, speed, scale, intensity, colors });
}

function clampSetting(raw: unknown, setting: keyof typeof SHADER_LIMITS): number {
  const { min, max, fallback } = SHADER_LIMITS[setting];
  const value = typeof raw === "string" && raw.trim() !== "" ? Number(raw) : raw;
  return isFiniteNumber(value) ? roundTo(clamp(value, min, max), 2) : fallback;
}
