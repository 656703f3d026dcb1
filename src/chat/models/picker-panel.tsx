import { type ComponentProps, type KeyboardEvent, type RefObject, useRef, useSyncExternalStore } from "react";
import { isImeComposing } from "@/lib/keyboard/composition";
import { translate } from "@/lib/language/translate";
import { focusItemForArrowKey } from "@/lib/overlays/menu-keys";
import { FloatingPanel } from "@/ui/floating-panel";
import { useLayer } from "@/ui/layer";

export type PickerPlacement = "below" | "above" | "inline";

export interface PickerPopover {
  readonly id: string;
  readonly anchor: RefObject<HTMLElement | null>;
  readonly onClose: () => void;
}

interface PickerPanelProps extends PickerPopover, Pick<ComponentProps<"div">, "children"> {
  readonly placement: PickerPlacement;
  /** Returns true if it handled the key. The panel then stays open. */
  readonly onEscape: (event: KeyboardEvent) => boolean;
}

const WIDTH = 400;
const MAX_HEIGHT = "560px";

/**
 * The model picker's dialog. The arrow keys move through its search field and its `data-model-item` elements, and Enter
 * picks the first hit.
 */
export function PickerPanel({ placement, onEscape, ...panelProps }: PickerPanelProps) {
  const shared = {
    ...panelProps,
    role: "dialog",
    "aria-label": translate("model.choose"),
    onKeyDown(event: KeyboardEvent<HTMLElement>) {
      if (event.key === "Escape" && !event.nativeEvent.isComposing && onEscape(event)) event.preventDefault();
      if (event.key === "Enter" && isEditingQuery(event)) {
        event.preventDefault();
        event.currentTarget.querySelector<HTMLElement>("[data-model-item]")?.click();
      }
      focusItemForArrowKey(event, 'input[type="search"], [data-model-item]');
    },
  };
  return placement === "inline" ? <InlinePanel {...shared} /> : <AnchoredPanel placement={placement} {...shared} />;
}

/** Whether the key was pressed in a search field that contains a query. */
function isEditingQuery({ target, nativeEvent }: KeyboardEvent): boolean {
  return target instanceof HTMLInputElement && target.value.trim() !== "" && !isImeComposing(nativeEvent);
}

type PanelProps = PickerPopover & Omit<ComponentProps<"div">, "ref">;

function AnchoredPanel({ placement, ...panelProps }: PanelProps & { readonly placement: PickerPlacement }) {
  const anchorTop = useSyncExternalStore(
    subscribeToResize,
    () => panelProps.anchor.current?.getBoundingClientRect().top ?? 0,
  );
  const isAbove = placement === "above";
  const space = isAbove ? `${anchorTop - 16}px - env(safe-area-inset-top)` : `100dvh - ${anchorTop + 48}px`;
  return (
    <FloatingPanel
      beside={isAbove ? { side: "top", align: "end", gap: 8 } : { side: "bottom", align: "end", gap: 4 }}
      width={WIDTH}
      focus={initialFocus}
      className="flex"
      style={{ maxHeight: `min(${MAX_HEIGHT}, ${space})` }}
      {...panelProps}
    />
  );
}

function InlinePanel({ anchor, onClose, ...panelProps }: PanelProps) {
  const panel = useRef<HTMLDivElement>(null);
  useLayer({ panel, opener: anchor, focus: initialFocus, onClose });
  return (
    <div
      ref={panel}
      tabIndex={-1}
      className="flex overflow-hidden rounded-lg border bg-card outline-none"
      style={{ maxHeight: MAX_HEIGHT }}
      {...panelProps}
    />
  );
}

function initialFocus(panel: HTMLElement): HTMLElement | null {
  return panel.querySelector('[data-model-item][aria-checked="true"]') ?? panel.querySelector("[data-model-item]");
}

function subscribeToResize(listener: () => void): () => void {
  window.addEventListener("resize", listener);
  return () => window.removeEventListener("resize", listener);
}
