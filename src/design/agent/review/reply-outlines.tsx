import { isDeepEqual } from "@shared/values/deep-equal";
import { useLayoutEffect, useState } from "react";
import { useCanvasState } from "../../canvas/canvas-state";
import { findBoardElement, findLayerElement, type TurnedBox, turnedBoxOf } from "../../canvas/measure";
import { type OverlayProps, turnedBoxStyle } from "../../canvas/overlays/overlay-props";
import { growBox } from "../../model/geometry";
import { useDesignDocument } from "../../session-context";
import { useAgentState } from "../chat/agent-chat";
import { AgentCursor } from "./agent-cursor";
import type { ChangeKind, ReviewChange } from "./review-changes";
import { useReview } from "./use-review";

interface MeasuredReview {
  readonly outlines: readonly { readonly change: ReviewChange; readonly box: TurnedBox }[];
  readonly cursor: TurnedBox | null;
}

const NOTHING: MeasuredReview = { outlines: [], cursor: null };

/** The outline for each kind of change. Changed layers have a dashed one. */
const KIND_LOOKS: Readonly<Record<ChangeKind, string>> = {
  added: "border-success text-success",
  changed: "border-accent border-dashed text-accent",
  removed: "border-danger text-danger",
};

/** Outlines the changes of the last reply on the canvas, and shows the pointer of the running agent. */
export function ReplyOutlines({ canvas, view }: OverlayProps) {
  const { changes, index } = useReview();
  const pointer = useAgentState((state) => state.pointer);
  const snapshot = useDesignDocument((state) => state.snapshot);
  const revision = useCanvasState(canvas, ({ layoutRevision }) => layoutRevision);
  const [measured, setMeasured] = useState(NOTHING);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the view, the design and the layout move what is measured
  useLayoutEffect(() => {
    const outlines = changes.flatMap((change) => {
      const box = change.kind === "removed" ? null : findBox(change);
      return box ? [{ change, box }] : [];
    });
    const next = { outlines, cursor: pointer && findBox(pointer) };
    setMeasured((known) => (isDeepEqual(known, next) ? known : next));
  }, [changes, pointer, view, snapshot, revision]);

  const current = changes[index];
  return (
    <>
      {measured.outlines.map(({ change, box }) => (
        <div
          key={change.key}
          data-overlay="review"
          className={`rounded-[2px] ${KIND_LOOKS[change.kind]}`}
          style={{
            ...turnedBoxStyle({ ...box, ...growBox(box, 2) }),
            borderWidth: change === current ? 2 : 1.5,
            background: change === current ? "color-mix(in srgb, currentColor 8%, transparent)" : undefined,
          }}
        />
      ))}
      {measured.cursor && <AgentCursor box={measured.cursor} />}
    </>
  );
}

/** Returns the box of a board or layer; null if it is not rendered. */
function findBox({ board, node }: { readonly board: string; readonly node: string | null }): TurnedBox | null {
  const element = node === null ? findBoardElement(board) : findLayerElement(board, node);
  const box = element && turnedBoxOf(element);
  return box && (box.width >= 1 || box.height >= 1) ? box : null;
}
