import {
  type ReactNode,
  type RefObject,
  type SyntheticEvent,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useState,
} from "react";
import { createPortal } from "react-dom";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { focusFirstOf, isFocusLost } from "@/lib/overlays/focus";
import { openLayer, wayBack } from "@/lib/overlays/layers";

/**
 * The base of everything that opens over the page. Screens use what stands on it: `PopoverMenu`, `FloatingMenu`,
 * `Popover`, `Dialog`, `ModalShell`, `BottomSheet`. A new kind of layer draws its panel inside `OverPage` and calls
 * `useLayer`, and so gets the same keys, presses, focus and back button as all others.
 */
export interface LayerOptions {
  readonly panel: RefObject<HTMLElement | null>;
  readonly backdrop?: RefObject<HTMLElement | null>;
  readonly opener?: RefObject<HTMLElement | null>;
  readonly tab?: "cycles" | "closes";
  /** What gets focus when nothing inside has taken it by then; the panel itself when missing, nothing for "none". */
  readonly focus?: ((panel: HTMLElement) => HTMLElement | null | undefined) | "none";
  /** Gets focus at the end when what had it before has left the page, and the opener of the menu around that too. */
  readonly returnFocusRef?: RefObject<HTMLElement | null>;
  readonly onClose: () => void;
}

/** Makes a panel the topmost layer for as long as the component is shown. Closing is up to `onClose`. */
export function useLayer(options: LayerOptions): void {
  // Read while drawing: a field that focuses itself does so before the first effect.
  const [back] = useState(wayBack);
  const close = useEffectEvent(options.onClose);
  const open = useEffectEvent(() => {
    const { panel, backdrop, opener, tab = "cycles", focus } = options;
    if (!panel.current) return undefined;
    const remove = openLayer({
      panel: panel.current,
      backdrop: backdrop?.current,
      opener: opener?.current,
      tab,
      wayBack: back,
      close: () => close(),
    });
    if (focus !== "none" && !panel.current.contains(document.activeElement)) {
      focusFirstOf([focus?.(panel.current), panel.current]);
    }
    return remove;
  });
  const returnFocus = useEffectEvent(() => {
    if (isFocusLost()) focusFirstOf([...back, options.returnFocusRef?.current]);
  });

  useLayoutEffect(() => open(), []);
  // Not in the effect above: only after the whole change is drawn is it known what is left to return to.
  useEffect(() => () => returnFocus(), []);
}

/** Draws its children above the page, whatever they were opened from. */
export function OverPage({ children }: { readonly children: ReactNode }) {
  const isPhone = useIsPhoneLayout();
  return createPortal(
    <div className={isPhone ? "phone-shell contents" : "contents"} {...KEPT_EVENTS}>
      {children}
    </div>,
    document.body,
  );
}

/**
 * React hands the events of a portal on to the component that drew it: a press on Cancel would also select the row whose
 * menu asked. They end here for React alone; listeners of the document still get them.
 */
function keepInLayer(event: SyntheticEvent): void {
  event.isPropagationStopped = () => true;
}

const KEPT_EVENTS = {
  onClick: keepInLayer,
  onDoubleClick: keepInLayer,
  onContextMenu: keepInLayer,
  onPointerDown: keepInLayer,
  onPointerMove: keepInLayer,
  onPointerUp: keepInLayer,
  onMouseDown: keepInLayer,
  onMouseUp: keepInLayer,
  onTouchStart: keepInLayer,
  onTouchMove: keepInLayer,
  onTouchEnd: keepInLayer,
  onWheel: keepInLayer,
  onKeyDown: keepInLayer,
  onKeyUp: keepInLayer,
  onInput: keepInLayer,
  onChange: keepInLayer,
  onSubmit: keepInLayer,
  onCopy: keepInLayer,
  onCut: keepInLayer,
  onPaste: keepInLayer,
  onDragStart: keepInLayer,
  onDragEnter: keepInLayer,
  onDragOver: keepInLayer,
  onDragLeave: keepInLayer,
  onDrop: keepInLayer,
};
