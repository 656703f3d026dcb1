import { SHADER_LIMITS, shaderFallback } from "@shared/design/shader";
import type { DesignNode, DesignShader, ShaderPreset } from "@shared/design/types";

export const SHADER_PRESET_LOOKS: Readonly<Record<ShaderPreset, { label: string; colors: readonly string[] }>> = {
  mesh: { label: "Mesh", colors: ["#1e1b4b", "#7c3aed", "#e8407f", "#f59e0b"] },
  grain: { label: "Grain", colors: ["#0f172a", "#2563eb", "#f472b6"] },
  waves: { label: "Waves", colors: ["#0c4a6e", "#06b6d4", "#e0f2fe"] },
  aurora: { label: "Aurora", colors: ["#020617", "#22c55e", "#06b6d4", "#a855f7"] },
  noise: { label: "Noise", colors: ["#111827", "#f97316", "#fde68a"] },
};

/** The custom property with the index of an element's shader in an exported page. */
export const SHADER_INDEX_PROPERTY = "--orvane-shader";

/** Creates a shader fill. The colours and settings of the current one are kept. */
export function newShader(preset: ShaderPreset, current?: DesignShader): DesignShader {
  return {
    preset,
    colors: current?.colors.length ? current.colors : SHADER_PRESET_LOOKS[preset].colors,
    speed: current?.speed ?? SHADER_LIMITS.speed.fallback,
    scale: current?.scale ?? SHADER_LIMITS.scale.fallback,
    intensity: current?.intensity ?? SHADER_LIMITS.intensity.fallback,
  };
}

export function withShader({ shader: _replaced, ...frame }: DesignNode, shader: DesignShader | null): DesignNode {
  return shader ? { ...frame, shader } : frame;
}

/**
 * Replaces every shader with a still gradient. Its frame stays positioned and isolated, as on the canvas. With `collected`, each shader is also added to that list, and its layer
 * gets the index there, which `shaderPaintScript` reads.
 */
export function shadersToFallback(trees: readonly DesignNode[], collected?: DesignShader[]): DesignNode[] {
  return trees.map(({ shader, ...node }) => {
    const mark = shader && collected && { [SHADER_INDEX_PROPERTY]: String(collected.push(shader) - 1) };
    const style = shader
      ? {
          position: "relative",
          isolation: "isolate",
          ...node.style,
          "background-image": shaderFallback(shader),
          ...mark,
        }
      : node.style;
    return { ...node, style, ...(node.children && { children: shadersToFallback(node.children, collected) }) };
  });
}
