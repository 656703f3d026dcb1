import {
  createContext,
  type ReactNode,
  type RefObject,
  type SyntheticEvent,
  useContext,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useState,
} from "react";
import { createPortal } from "react-dom";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { focusFirstOf, isFocusLost } from "@/lib/overlays/focus";
import { focusReturnTargets, openLayer } from "@/lib/overlays/layers";
import { classNames } from "./class-names";

/**
 * The base of all overlays. Screens use the components built on it: `PopoverMenu`, `FloatingMenu`, `Popover`, `Dialog`,
 * `ModalShell` and `BottomSheet`. A new kind of overlay renders its panel inside `LayerPortal` and calls `useLayer` to
 * get the same key, pointer, focus and back button handling.
 */
export interface LayerOptions {
  readonly panel: RefObject<HTMLElement | null>;
  readonly backdrop?: RefObject<HTMLElement | null>;
  readonly opener?: RefObject<HTMLElement | null>;
  readonly tab?: "cycles" | "closes";
  /**
   * Selects the element to focus on open, unless one inside already has focus. Defaults to the panel; "none" opts out.
   */
  readonly focus?: ((panel: HTMLElement) => HTMLElement | null | undefined) | "none";
  /** Receives focus on close if both the previously focused element and the opener of its menu are gone. */
  readonly returnFocusRef?: RefObject<HTMLElement | null>;
  readonly onClose: () => void;
}

/** Puts a panel on the layer stack while the component is mounted. `onClose` must unmount it. */
export function useLayer(options: LayerOptions): void {
  const returnTargets = useReturnFocus(options.returnFocusRef);
  const close = useEffectEvent(options.onClose);
  const open = useEffectEvent(() => {
    const { panel, backdrop, opener, tab = "cycles", focus } = options;
    if (!panel.current) return undefined;
    const remove = openLayer({
      panel: panel.current,
      backdrop: backdrop?.current,
      opener: opener?.current,
      tab,
      focusReturnTargets: returnTargets,
      close: () => close(),
    });
    if (focus !== "none" && !panel.current.contains(document.activeElement)) {
      focusFirstOf([focus?.(panel.current), panel.current]);
    }
    return remove;
  });

  useLayoutEffect(() => open(), []);
}

/**
 * Returns the focus to where it was before the component was mounted, if it is lost when the component unmounts. If
 * both the previously focused element and the opener of its menu are gone, `fallback` gets the focus. Returns the
 * elements that are tried before `fallback`.
 */
export function useReturnFocus(fallback?: RefObject<HTMLElement | null>): readonly HTMLElement[] {
  // Read the focused element during render, because an `autoFocus` field takes focus before the first effect runs.
  const [returnTargets] = useState(focusReturnTargets);
  const returnFocus = useEffectEvent(() => {
    if (isFocusLost()) focusFirstOf([...returnTargets, fallback?.current]);
  });
  // Use a passive effect: only after the whole commit is it known which elements still exist.
  useEffect(() => () => returnFocus(), []);
  return returnTargets;
}

/** The skin for overlays opened inside this provider, if it differs from the app's skin. */
export const LayerSkinContext = createContext<string | null>(null);

/** Renders its children in a portal above the page. */
export function LayerPortal({ children }: { readonly children: ReactNode }) {
  const isPhone = useIsPhoneLayout();
  const skin = useContext(LayerSkinContext);
  // The browser hides everything outside a fullscreen element.
  const [container] = useState(() => document.fullscreenElement ?? document.body);
  return createPortal(
    <div
      data-skin={skin ?? undefined}
      className={classNames("contents", isPhone && "phone-shell", skin && "text-ink")}
      {...CONTAINED_EVENTS}
    >
      {children}
    </div>,
    container,
  );
}

/**
 * React bubbles a portal's events to its parent component, so pressing Cancel would also select the row that opened the
 * dialog. This stops React's propagation only; native listeners on the document still get the event.
 */
function stopReactPropagation(event: SyntheticEvent): void {
  event.isPropagationStopped = () => true;
}

const CONTAINED_EVENTS = {
  onClick: stopReactPropagation,
  onDoubleClick: stopReactPropagation,
  onContextMenu: stopReactPropagation,
  onPointerDown: stopReactPropagation,
  onPointerMove: stopReactPropagation,
  onPointerUp: stopReactPropagation,
  onMouseDown: stopReactPropagation,
  onMouseUp: stopReactPropagation,
  onTouchStart: stopReactPropagation,
  onTouchMove: stopReactPropagation,
  onTouchEnd: stopReactPropagation,
  onWheel: stopReactPropagation,
  onKeyDown: stopReactPropagation,
  onKeyUp: stopReactPropagation,
  onInput: stopReactPropagation,
  onChange: stopReactPropagation,
  onSubmit: stopReactPropagation,
  onCopy: stopReactPropagation,
  onCut: stopReactPropagation,
  onPaste: stopReactPropagation,
  onDragStart: stopReactPropagation,
  onDragEnter: stopReactPropagation,
  onDragOver: stopReactPropagation,
  onDragLeave: stopReactPropagation,
  onDrop: stopReactPropagation,
};
