import type { DesignArtboard, DesignLink } from "@shared/design/types";
import { type MouseEvent, useRef } from "react";
import { useBriefValue } from "@/ui";
import { layerBoxesIn } from "../canvas/measure";
import { boxStyle } from "../canvas/overlays/overlay-props";
import { useSize } from "../chrome/use-size";
import type { Box } from "../model/geometry";
import { linkedLayers } from "../model/prototype/links";
import type { PresentState } from "../model/prototype/navigation";
import { useDesignDocument } from "../session-context";
import { DeviceFrame } from "./device-frame";
import "./present.css";

export const LINK_TRANSITION_MS = 280;
const HINT_FLASH_MS = 650;
const EASING = "cubic-bezier(0.2, 0.8, 0.2, 1)";

interface StageProps {
  readonly board: DesignArtboard;
  /** The transition with which the current board was entered. */
  readonly arrival: Pick<PresentState, "transition" | "direction">;
  readonly isOutgoing?: boolean;
  /** Follows a link. Returns false if its target does not exist. */
  readonly onFollow: (link: DesignLink) => boolean;
}

/** A board in its device frame. A click follows the link at that place; if there is none, the board's links flash. */
export function Stage({ board, arrival: { transition, direction }, isOutgoing = false, onFollow }: StageProps) {
  const ref = useRef<HTMLDivElement>(null);
  const size = useSize(ref);
  const [flash, showFlash] = useBriefValue<{ readonly at: number; readonly boxes: readonly Box[] }>(HINT_FLASH_MS);
  const tree = useDesignDocument(({ snapshot }) => snapshot?.artboards.get(board.id));
  const links = linkedLayers(tree);
  const selector = links.map(({ id }) => `[data-node="${CSS.escape(id)}"]`).join(",");

  function handleClick(event: MouseEvent<HTMLElement>) {
    // Links inside the design's texts must not navigate the app.
    event.preventDefault();
    const linked = selector && event.target instanceof Element ? event.target.closest(selector) : null;
    const link = links.find(({ id }) => id === linked?.getAttribute("data-node"))?.link;
    // Move the focus to the dialog, because this stage will be removed. Without a focused element, keyboard shortcuts
    // would not reach Present.
    event.currentTarget.closest<HTMLElement>('[role="dialog"]')?.focus();
    if (link && onFollow(link)) return;
    showFlash({ at: event.timeStamp, boxes: selector ? layerBoxesIn(event.currentTarget, selector) : [] });
  }

  const motion = transition === "instant" ? undefined : `present-${transition}-${isOutgoing ? "out" : "in"}`;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: the arrow keys reach every board
    <div
      ref={ref}
      data-present-stage={isOutgoing ? "outgoing" : "current"}
      inert={isOutgoing}
      className="absolute inset-0 select-none"
      style={{
        animation: motion && `${motion} ${LINK_TRANSITION_MS}ms ${EASING} both`,
        ...{ "--present-direction": direction },
      }}
      onClick={handleClick}
    >
      {selector && !isOutgoing && (
        <style>{`[data-present-stage="current"] :is(${selector}) { &, * { cursor: pointer; } }`}</style>
      )}
      {size && <DeviceFrame board={board} tree={tree} stage={size} />}
      {flash && !isOutgoing && (
        <div
          key={flash.at}
          className="pointer-events-none"
          style={{ animation: `present-flash ${HINT_FLASH_MS}ms both` }}
        >
          {flash.boxes.map((box, index) => (
            <div
              // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes
              key={index}
              data-hint=""
              className="rounded-[3px] bg-accent/20 ring-2 ring-accent"
              style={boxStyle(box)}
            />
          ))}
        </div>
      )}
    </div>
  );
}
