import {
  type ComponentProps,
  type KeyboardEvent,
  type PointerEvent,
  type ReactNode,
  type RefObject,
  useEffect,
  useRef,
} from "react";
import { itemIndexForKey, itemIndexForText } from "@/lib/overlays/menu-keys";
import { classNames } from "./class-names";
import { FloatingPanel, type FloatingPanelProps } from "./floating-panel";
import type { PopoverProps } from "./popover";

/** A menu anchored to a control. Each item's handler must close the menu before it acts. */
export function PopoverMenu({ open, side = "bottom", align = "start", takesFocus = true, ...menuProps }: PopoverProps) {
  if (!open) return null;
  return <MenuPanel beside={{ side, align, gap: 4 }} focus={takesFocus ? firstItem : "none"} {...menuProps} />;
}

export interface MenuPoint {
  readonly x: number;
  readonly y: number;
  readonly height?: number;
}

export interface FloatingMenuProps extends Omit<ComponentProps<"div">, "ref"> {
  /**
   * The position in viewport coordinates: the pointer, or the top of a button that the menu must not cover for `height`
   * pixels.
   */
  readonly at: MenuPoint;
  /** The menu's accessible name. */
  readonly label: string;
  readonly width?: number;
  /** The button that toggles the menu, if any. */
  readonly opener?: RefObject<HTMLElement | null>;
  readonly onClose: () => void;
  readonly children: ReactNode;
}

/** A menu at a point in the window, open while mounted. Each item's handler must close the menu before it acts. */
export function FloatingMenu({ at, ...menuProps }: FloatingMenuProps) {
  const { onClose } = menuProps;
  useEffect(() => {
    window.addEventListener("blur", onClose);
    return () => window.removeEventListener("blur", onClose);
  }, [onClose]);
  return (
    <MenuPanel
      anchor={{ left: at.x, top: at.y, width: 0, height: at.height ?? 0 }}
      beside={{ side: "bottom", align: "start", gap: 0 }}
      {...menuProps}
    />
  );
}

export { FloatingMenu as PointPopoverMenu };

/** Letters typed within this interval form one typeahead search. */
const TYPING_PAUSE_MS = 600;

interface MenuPanelProps extends FloatingPanelProps {
  readonly label: string;
}

function MenuPanel({ label, className, ...panelProps }: MenuPanelProps) {
  const typed = useRef({ text: "", at: 0 });

  function handleKeyDown(event: KeyboardEvent<HTMLElement>) {
    if (event.defaultPrevented || event.nativeEvent.isComposing || event.ctrlKey || event.altKey || event.metaKey)
      return;
    const isTyping = event.target instanceof HTMLElement && event.target.matches("input, textarea");
    if (isTyping && event.key !== "ArrowDown" && event.key !== "ArrowUp") return;
    const items = itemsOf(event.currentTarget);
    const current = items.findIndex((item) => item.matches(":focus"));
    const target = items[itemIndexForKey(event.key, current, items.length) ?? typedItem(event, items, current) ?? -1];
    if (!target) return;
    event.preventDefault();
    target.focus();
  }

  function typedItem(event: KeyboardEvent, items: readonly HTMLElement[], current: number): number | undefined {
    if (event.key.length !== 1 || event.key === " ") return undefined;
    const isContinued = event.timeStamp - typed.current.at < TYPING_PAUSE_MS;
    typed.current = { text: (isContinued ? typed.current.text : "") + event.key, at: event.timeStamp };
    const titles = items.map((item) => item.textContent.trim());
    return itemIndexForText(titles, typed.current.text, current);
  }

  return (
    <FloatingPanel
      role="menu"
      aria-label={label}
      tab="closes"
      focus={firstItem}
      className={classNames("min-w-40 p-1", className)}
      onKeyDown={handleKeyDown}
      onPointerMove={focusPointedItem}
      {...panelProps}
    />
  );
}

function itemsOf(menu: HTMLElement): HTMLElement[] {
  return [...menu.querySelectorAll<HTMLElement>('[role^="menuitem"]:not(:disabled)')];
}

/** The item to focus on open: the checked one if the menu starts with checkable items, otherwise the first. */
function firstItem(menu: HTMLElement): HTMLElement | undefined {
  const items = itemsOf(menu);
  const isChoice = items[0]?.matches("[aria-checked]");
  return (isChoice && items.find((item) => item.matches('[aria-checked="true"]'))) || items[0];
}

/** Moves focus to the hovered item, so that two items are never highlighted at once. */
function focusPointedItem({ target, currentTarget }: PointerEvent<HTMLElement>): void {
  const items = itemsOf(currentTarget);
  const pointed = items.find((item) => target instanceof Node && item.contains(target));
  const focused = items.find((item) => item.matches(":focus"));
  if (pointed && focused && pointed !== focused) pointed.focus({ preventScroll: true });
}
