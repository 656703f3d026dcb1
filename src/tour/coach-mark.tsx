import "./coach-mark.css";
import "@/ui/onboarding-controls.css";
import {
  type CSSProperties,
  type ReactNode,
  useEffect,
  useEffectEvent,
  useId,
  useRef,
  useState,
  useSyncExternalStore,
} from "react";
import { emptyComposerField } from "@/lib/drafts/focus-composer";
import { isImeComposing } from "@/lib/keyboard/composition";
import { focusFirstOf, isFocusLost } from "@/lib/overlays/focus";
import { focusReturnTargets, isInMenu, isTourCovered, subscribeToLayers } from "@/lib/overlays/layers";
import { useMascotLook } from "@/mascot/appearance";
import { Mascot } from "@/mascot/mascot";
import type { MascotState } from "@/mascot/states";
import { Button } from "@/ui";
import { LayerPortal } from "@/ui/layer";
import { type AnchorPlace, followTourAnchor, type TourAnchor } from "./anchors";
import { type CardPlacement, type CardSide, placeCard, SPOT_RADIUS, spotlightClipPath } from "./coach-mark-layout";

interface CoachMarkButton {
  readonly label: string;
  readonly onClick: () => void;
}

export interface CoachMarkProps {
  readonly anchor: TourAnchor;
  readonly placement: CardPlacement;
  readonly mascot: MascotState;
  readonly content: ReactNode;
  readonly progress?: string;
  readonly primary: CoachMarkButton;
  readonly secondary?: CoachMarkButton;
  /** Set it once the anchor is gone for good: the highlight would show whatever has taken its place. */
  readonly hidesHighlight?: boolean;
  /** Called when the user presses Escape, also while the anchor cannot be seen. */
  readonly onDone: () => void;
}

const GROWS_FROM: Readonly<Record<CardSide, string>> = {
  right: "left",
  below: "top left",
  above: "bottom left",
  insideTop: "top left",
  insideBottom: "bottom left",
};

/**
 * Highlights a control or panel and explains it on a card. Everything below stays usable. While the anchor cannot be
 * seen, the mark stays where it was last shown. While a dialog that the mark does not explain is open, the mark is
 * hidden.
 */
export function CoachMark({ anchor, placement, hidesHighlight = false, onDone, ...card }: CoachMarkProps) {
  const [spot, setSpot] = useState<AnchorPlace & { readonly anchor: TourAnchor }>();
  useEffect(() => followTourAnchor(anchor, (place) => setSpot({ ...place, anchor })), [anchor]);
  const isCovered = useSyncExternalStore(subscribeToLayers, isTourCovered);
  useEscape(onDone, spot !== undefined, isCovered);
  useFocusReturn();
  if (!spot || isCovered) return null;
  const { box, viewport } = spot;
  const { side, left, y, width } = placeCard(spot, placement);
  const isPlacedByLowerEdge = side === "above" || side === "insideBottom";
  // At first the cut-out closes in from the window's edges.
  const cutOuts = {
    "--clip-path-start": spotlightClipPath({ x: 0, y: 0, w: viewport.width, h: viewport.height }, viewport),
    "--clip-path": spotlightClipPath(box, viewport),
  };
  return (
    <LayerPortal>
      <div aria-live="polite" className="coach-mark pointer-events-none fixed inset-0 z-60">
        {!hidesHighlight && (
          <>
            <div className="coach-mark-dimming absolute inset-0 bg-(--color-scrim)" style={cutOuts as CSSProperties} />
            <div
              className="coach-mark-ring absolute transition-opacity duration-sheet starting:opacity-0"
              style={{ left: box.x, top: box.y, width: box.w, height: box.h, borderRadius: SPOT_RADIUS }}
            />
          </>
        )}
        <div
          data-tour-card=""
          data-above-layers=""
          className="coach-mark-card pointer-events-auto absolute"
          style={{ left, top: y, width, translate: isPlacedByLowerEdge ? "0 -100%" : "0 0" }}
        >
          {/* The key remounts the card for each new target, so that it is animated and takes the focus again. */}
          <CardPanel key={spot.anchor} {...card} growsFrom={GROWS_FROM[side]} />
        </div>
      </div>
    </LayerPortal>
  );
}

interface CardPanelProps extends Omit<CoachMarkProps, "anchor" | "placement" | "hidesHighlight" | "onDone"> {
  readonly growsFrom: string;
}

function CardPanel({ mascot, content, progress, primary, secondary, growsFrom }: CardPanelProps) {
  const look = useMascotLook();
  const textId = useId();
  const button = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (!isTyping()) button.current?.focus({ preventScroll: true });
  }, []);
  return (
    <div
      role="dialog"
      aria-labelledby={textId}
      className="coach-mark-panel flex gap-3 rounded-xl border bg-card p-4 shadow-lg"
      style={{ transformOrigin: growsFrom }}
    >
      <span className="flex-none">
        <Mascot look={look} color="green" state={mascot} size={38} trackPointer={false} />
      </span>
      <div className="stagger min-w-0 flex-1">
        <div id={textId} className="animate-rise space-y-2">
          {content}
        </div>
        <div className="mt-3 flex flex-wrap items-center gap-x-3 gap-y-1">
          <Button ref={button} variant="accent" onClick={primary.onClick}>
            {primary.label}
          </Button>
          {progress && <span className="text-ink-secondary text-xs tabular-nums">{progress}</span>}
          {secondary && (
            <Button variant="plain" className="-mr-2.5 ml-auto" onClick={secondary.onClick}>
              {secondary.label}
            </Button>
          )}
        </div>
      </div>
    </div>
  );
}

/** Handles Escape before the page and the dialog that the mark explains, but after a menu that has focus. */
function useEscape(onDone: () => void, isShown: boolean, isCovered: boolean): void {
  const handleKey = useEffectEvent((event: KeyboardEvent) => {
    if (isCovered || event.key !== "Escape" || isImeComposing(event) || isInMenu(event.target)) return;
    if (isShown) {
      event.preventDefault();
      event.stopPropagation();
    }
    onDone();
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => handleKey(event);
    window.addEventListener("keydown", listener, true);
    return () => window.removeEventListener("keydown", listener, true);
  }, []);
}

/** Returns focus to where it was before the card took it. */
function useFocusReturn(): void {
  const [returnTargets] = useState(focusReturnTargets);
  const returnFocus = useEffectEvent(() => {
    if (isFocusLost()) focusFirstOf([...returnTargets, emptyComposerField()]);
  });
  useEffect(() => () => returnFocus(), []);
}

/**
 * Whether the user may be typing. The panel of connected apps does not count, because it focuses its search field
 * automatically.
 */
function isTyping(): boolean {
  const { activeElement } = document;
  if (!activeElement?.matches("input, textarea, [contenteditable=true]")) return false;
  return activeElement.closest("[data-tour=apps-panel]") === null;
}
