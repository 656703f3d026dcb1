import type { FillLayer } from "../../../model/paint/fills";

export interface FillEditorProps<Fill extends FillLayer = FillLayer> {
  readonly fill: Fill;
  /** Identifies the fill in commit keys: the layer's id with the fill's index. */
  readonly id: string;
  readonly index: number;
  /** Receives the changed fill; null removes it. */
  readonly onChange: (fill: FillLayer | null, key: string) => void;
}
