import { type ComponentProps, type KeyboardEvent, type RefObject, useRef, useSyncExternalStore } from "react";
import { translate } from "@/lib/language/translate";
import { itemForKey } from "@/lib/overlays/menu-keys";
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
  /** Returns true if it has used the key, which then does not close the panel. */
  readonly onEscape: (event: KeyboardEvent) => boolean;
}

const WIDTH = 400;
const MAX_HEIGHT = "560px";

/** The model picker's dialog. The arrow keys move through its search field and its `data-model-item` elements. */
export function PickerPanel({ placement, onEscape, ...panelProps }: PickerPanelProps) {
  const shared = {
    ...panelProps,
    role: "dialog",
    "aria-label": translate("model.choose"),
    onKeyDown(event: KeyboardEvent<HTMLElement>) {
      if (event.nativeEvent.isComposing) return;
      if (event.key === "Escape" ? onEscape(event) : moveFocus(event)) event.preventDefault();
    },
  };
  return placement === "inline" ? <InlinePanel {...shared} /> : <AnchoredPanel placement={placement} {...shared} />;
}

type PanelProps = PickerPopover & Omit<ComponentProps<"div">, "ref">;

function AnchoredPanel({ placement, ...panelProps }: PanelProps & { readonly placement: PickerPlacement }) {
  const anchorTop = useSyncExternalStore(onResize, () => panelProps.anchor.current?.getBoundingClientRect().top ?? 0);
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

function moveFocus({ key, target, currentTarget }: KeyboardEvent<HTMLElement>): boolean {
  if (!key.startsWith("Arrow") || target instanceof HTMLSelectElement) return false;
  const items = [...currentTarget.querySelectorAll<HTMLElement>('input[type="search"], [data-model-item]')];
  const current = items.findIndex((item) => item.matches(":focus"));
  const next = items[itemForKey(key, current, items.length) ?? -1];
  next?.focus();
  return next !== undefined;
}

function onResize(listener: () => void): () => void {
  window.addEventListener("resize", listener);
  return () => window.removeEventListener("resize", listener);
}
