import type { DesignNode, DesignStyle } from "./types";

/**
 * The preset animations. They avoid `transform`, so that a layer's own transform stays in effect. For the same reason,
 * they end with the layer's own opacity and add to its `translate`, which centres some layers.
 */
export const ANIMATION_KEYFRAMES = {
  "orvane-fade-in": "from { opacity: 0; }",
  "orvane-slide-up": "from { opacity: 0; } from { translate: 0 24px; animation-composition: add; }",
  "orvane-pulse": "0%, 100% { scale: 1; } 50% { scale: 1.06; }",
  "orvane-float": "50% { translate: 0 -10px; animation-composition: add; }",
  "orvane-spin": "from { rotate: 0deg; } to { rotate: 360deg; }",
} as const;

export type AnimationPreset = keyof typeof ANIMATION_KEYFRAMES;

/**
 * Returns the styles that show a layer at the end of its fade-in if its own opacity is 0. Designs set this opacity as
 * the start of the animation.
 */
export function fadedInStyle({ animation, "animation-name": name, opacity = "1" }: DesignStyle): DesignStyle {
  const fadesIn = /orvane-(?:fade-in|slide-up)/.test(animation ?? name ?? "");
  return fadesIn && Number.parseFloat(opacity) === 0 ? { opacity: "1", "animation-fill-mode": "both" } : {};
}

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
