import type { Box } from "../geometry";
import type { EvenGrid, EvenRun } from "./even-spacing";
import type { FrameSpacing } from "./frame-spacing";

/** A selected layer's box on the page. */
export interface SpacedLayer extends Box {
  readonly id: string;
}

/** Absolute layers that are evenly spaced. */
export type EvenLayers = EvenRun<SpacedLayer> | EvenGrid<SpacedLayer>;

export type SpacingLayout = FrameSpacing | EvenLayers;

export function spacedLayersOf(layout: EvenLayers): readonly SpacedLayer[] {
  return layout.kind === "run" ? layout.items : layout.rows.flat();
}
