import {
  type FocusEvent,
  Fragment,
  type KeyboardEvent,
  type PointerEvent,
  type ReactNode,
  useEffect,
  useId,
  useRef,
  useState,
} from "react";
import { MenuItem, MenuSeparator, PopoverMenu } from "@/ui";

const POPOVER_HOVER_OPEN_MS = 80;
const POPOVER_HOVER_CLOSE_MS = 250;

export interface SidebarMenuItem {
  readonly key: string;
  readonly label: string;
  readonly icon: ReactNode;
  /** The item's `data-tour` id, used by the guided tour. */
  readonly tourId?: string;
  readonly isActive?: boolean;
  readonly isDisabled?: boolean;
  /** Keeps the menu open after the item is selected. */
  readonly staysOpen?: boolean;
  /** Shows a dot of this colour on the item. */
  readonly attention?: "accent" | "danger";
  readonly trailing?: ReactNode;
  readonly separatorBefore?: boolean;
  readonly onSelect: () => void;
}

export interface SidebarPopoverMenuProps {
  readonly items: readonly SidebarMenuItem[];
  readonly label: string;
  readonly tourId?: string;
  /** Also opens on hover and keyboard focus; a click then pins the menu open. */
  readonly opensOnHover?: boolean;
  readonly side?: "top" | "right";
  readonly menuWidth?: number | "anchor";
  readonly triggerClassName?: string;
  readonly renderTrigger: (isOpen: boolean) => ReactNode;
}

export function SidebarPopoverMenu({
  items,
  label,
  tourId,
  opensOnHover = false,
  side = "top",
  menuWidth = "anchor",
  triggerClassName,
  renderTrigger,
}: SidebarPopoverMenuProps) {
  /** A "transient" menu closes when the pointer or focus leaves; a "pinned" one stays until it is dismissed. */
  const [opened, setOpened] = useState<"transient" | "pinned">();
  const trigger = useRef<HTMLButtonElement>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const menuId = useId();
  useEffect(() => () => clearTimeout(timer.current), []);

  const changeOpened = (next: typeof opened) => {
    clearTimeout(timer.current);
    setOpened(next);
  };
  const setSoon =
    (next: typeof opened, delay: number) =>
    ({ pointerType }: PointerEvent) => {
      if (pointerType !== "mouse" || opened === "pinned") return;
      clearTimeout(timer.current);
      timer.current = setTimeout(setOpened, delay, next);
    };
  const menuElement = () => document.getElementById(menuId);
  function pinAndFocusMenu() {
    changeOpened("pinned");
    menuElement()?.querySelector<HTMLElement>('[role="menuitem"]:enabled')?.focus(); // works only if hover or focus has already opened the menu
  }
  function close() {
    // Focus the trigger explicitly: after opening on hover, the menu would restore focus to an unrelated element.
    if (menuElement()?.contains(document.activeElement)) trigger.current?.focus();
    changeOpened(undefined);
  }
  function handleKeyDown(event: KeyboardEvent) {
    if (event.key !== "ArrowDown" && event.key !== "ArrowUp") return;
    event.preventDefault();
    pinAndFocusMenu();
  }
  function showOnFocus({ target, relatedTarget }: FocusEvent) {
    // Without a relatedTarget, focus is returning from the closed menu; do not reopen it.
    if (!opened && relatedTarget && target.matches(":focus-visible")) changeOpened("transient");
  }
  function closeOnLeave({ relatedTarget }: FocusEvent) {
    if (opened !== "transient" || menuElement()?.contains(relatedTarget) || relatedTarget === trigger.current) return;
    clearTimeout(timer.current);
    timer.current = setTimeout(setOpened, 0, undefined); // wait for focus to land, or the closing menu would take it back
  }
  const hoverHandlers = opensOnHover && {
    onPointerEnter: setSoon("transient", POPOVER_HOVER_OPEN_MS),
    onPointerLeave: setSoon(undefined, POPOVER_HOVER_CLOSE_MS),
    onFocus: showOnFocus,
    onBlur: closeOnLeave,
  };

  return (
    <div {...hoverHandlers}>
      <button
        ref={trigger}
        type="button"
        data-tour={tourId}
        aria-label={label}
        aria-haspopup="menu"
        aria-expanded={opened !== undefined}
        aria-controls={opened && menuId}
        className={triggerClassName}
        onClick={() => (opened === "pinned" ? close() : pinAndFocusMenu())}
        onKeyDown={handleKeyDown}
      >
        {renderTrigger(opened !== undefined)}
      </button>
      <PopoverMenu
        id={menuId}
        open={opened !== undefined}
        label={label}
        anchor={trigger}
        side={side}
        align={side === "right" ? "end" : "start"}
        width={menuWidth}
        takesFocus={opened === "pinned"}
        className="max-h-[min(72dvh,620px)]"
        onClose={close}
      >
        {items.map((item) => (
          <Fragment key={item.key}>
            {item.separatorBefore && <MenuSeparator />}
            <MenuItem
              compact
              className="aria-disabled:opacity-45"
              data-tour={item.tourId}
              icon={item.icon}
              title={item.label}
              selected={item.isActive}
              aria-disabled={item.isDisabled} // a `disabled` item would lose the keyboard focus
              trailing={
                (item.trailing || item.attention) && (
                  <>
                    {item.trailing}
                    {item.attention && <AttentionDot tone={item.attention} />}
                  </>
                )
              }
              onClick={() => {
                if (item.isDisabled) return;
                if (!item.staysOpen) close();
                item.onSelect();
              }}
            />
          </Fragment>
        ))}
      </PopoverMenu>
    </div>
  );
}

export function AttentionDot({ tone }: { readonly tone: "accent" | "danger" }) {
  return <i className={`ml-1.5 size-1.5 flex-none rounded-full ${tone === "accent" ? "bg-accent" : "bg-danger"}`} />;
}
