import type { FillLayer } from "../../../model/paint/fills";

export interface FillEditorProps<Fill extends FillLayer = FillLayer> {
  readonly fill: Fill;
  /** Identifies the fill in commit keys: the layer's id and the fill's index. */
  readonly id: string;
  readonly index: number;
  /** Null removes the fill. */
  readonly onChange: (fill: FillLayer | null, key: string) => void;
}
