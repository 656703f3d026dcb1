import type { Box } from "../geometry";
import type { EvenGrid, EvenRun } from "./even-spacing";
import type { FrameSpacing } from "./frame-spacing";

/** The box of a selected layer, in page coordinates. */
export interface SpacedLayer extends Box {
  readonly id: string;
}

/** Absolute layers with even spacing. */
export type EvenLayers = EvenRun<SpacedLayer> | EvenGrid<SpacedLayer>;

export type SpacingLayout = FrameSpacing | EvenLayers;

export function spacedLayersOf(layout: EvenLayers): readonly SpacedLayer[] {
  return layout.kind === "run" ? layout.items : layout.rows.flat();
}
