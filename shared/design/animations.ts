import type { DesignNode } from "./types";

/** The preset animations. They avoid `transform`, so that a layer's own transform stays in effect. */
export const ANIMATION_KEYFRAMES = {
  "orvane-fade-in": "from { opacity: 0; } to { opacity: 1; }",
  "orvane-slide-up": "from { opacity: 0; translate: 0 24px; } to { opacity: 1; translate: 0 0; }",
  "orvane-pulse": "0%, 100% { scale: 1; } 50% { scale: 1.06; }",
  "orvane-float": "0%, 100% { translate: 0 0; } 50% { translate: 0 -10px; }",
  "orvane-spin": "from { rotate: 0deg; } to { rotate: 360deg; }",
} as const;

export type AnimationPreset = keyof typeof ANIMATION_KEYFRAMES;

/** Returns one `@keyframes` rule per line for the named presets; by default for all. */
export function keyframesCss(names: readonly string[] = Object.keys(ANIMATION_KEYFRAMES)): string {
  return [...new Set(names)]
    .filter(isAnimationPreset)
    .map((name) => `@keyframes ${name} { ${ANIMATION_KEYFRAMES[name]} }`)
    .join("\n");
}

/** Returns the presets that the layers and their descendants use, in document order. */
export function usedAnimations(nodes: DesignNode | readonly DesignNode[]): AnimationPreset[] {
  return [...new Set([nodes].flat().flatMap(animationNames))].filter(isAnimationPreset);
}

function animationNames({ style, children = [] }: DesignNode): string[] {
  const own = (style.animation ?? style["animation-name"])?.match(/orvane-[a-z-]+/g) ?? [];
  return [...own, ...children.flatMap(animationNames)];
}

function isAnimationPreset(name: string): name is AnimationPreset {
  return Object.hasOwn(ANIMATION_KEYFRAMES, name);
}
