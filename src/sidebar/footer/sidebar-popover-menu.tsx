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

const HOVER_OPEN_MS = 80;
const HOVER_CLOSE_MS = 250;

export interface SidebarMenuItem {
  readonly key: string;
  readonly label: string;
  readonly icon: ReactNode;
  /** What the guided tour calls it. */
  readonly tourId?: string;
  readonly isActive?: boolean;
  readonly isDisabled?: boolean;
  /** Choosing it leaves the menu open. */
  readonly staysOpen?: boolean;
  /** A dot that asks for a look. */
  readonly attention?: "accent" | "danger";
  readonly trailing?: ReactNode;
  readonly separatorBefore?: boolean;
  readonly onSelect: () => void;
}

export interface SidebarPopoverMenuProps {
  readonly items: readonly SidebarMenuItem[];
  readonly label: string;
  readonly tourId?: string;
  /** Opens under a resting pointer and on focus, too; a click then keeps it open. */
  readonly opensOnHover?: boolean;
  readonly side?: "top" | "right";
  readonly triggerClassName?: string;
  readonly renderTrigger: (isOpen: boolean) => ReactNode;
}

/** A menu at the foot of the sidebar. */
export function SidebarPopoverMenu({
  items,
  label,
  tourId,
  opensOnHover = false,
  side = "top",
  triggerClassName,
  renderTrigger,
}: SidebarPopoverMenuProps) {
  /** "passing" ends when the pointer or the focus leaves, "kept" only when it is closed. */
  const [opened, setOpened] = useState<"passing" | "kept">();
  const trigger = useRef<HTMLButtonElement>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const menuId = useId();
  useEffect(() => () => clearTimeout(timer.current), []);

  const set = (next: typeof opened) => {
    clearTimeout(timer.current);
    setOpened(next);
  };
  const setSoon =
    (next: typeof opened, delay: number) =>
    ({ pointerType }: PointerEvent) => {
      if (pointerType !== "mouse" || opened === "kept") return;
      clearTimeout(timer.current);
      timer.current = setTimeout(setOpened, delay, next);
    };
  const menu = () => document.getElementById(menuId);
  function enterMenu() {
    set("kept");
    menu()?.querySelector<HTMLElement>('[role="menuitem"]:enabled')?.focus(); // there already when it opened by itself
  }
  function close() {
    // What had the focus when the menu opened by itself is not where it was entered from.
    if (menu()?.contains(document.activeElement)) trigger.current?.focus();
    set(undefined);
  }
  function answerKey(event: KeyboardEvent) {
    if (event.key !== "ArrowDown" && event.key !== "ArrowUp") return;
    event.preventDefault();
    enterMenu();
  }
  function showOnFocus({ target, relatedTarget }: FocusEvent) {
    // Focus that comes from nowhere returns from the menu itself.
    if (!opened && relatedTarget && target.matches(":focus-visible")) set("passing");
  }
  function closeOnLeave({ relatedTarget }: FocusEvent) {
    if (opened !== "passing" || menu()?.contains(relatedTarget) || relatedTarget === trigger.current) return;
    clearTimeout(timer.current);
    timer.current = setTimeout(setOpened, 0, undefined); // only once the focus has arrived: a menu that closes takes back a lost one
  }
  const hoverHandlers = opensOnHover && {
    onPointerEnter: setSoon("passing", HOVER_OPEN_MS),
    onPointerLeave: setSoon(undefined, HOVER_CLOSE_MS),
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
        onClick={() => (opened === "kept" ? close() : enterMenu())}
        onKeyDown={answerKey}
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
        width={side === "right" ? 256 : "anchor"}
        takesFocus={opened === "kept"}
        className="max-h-[min(72dvh,620px)]"
        onClose={close}
      >
        {items.map((item) => (
          <Fragment key={item.key}>
            {item.separatorBefore && <MenuSeparator />}
            <MenuItem
              compact
              data-tour={item.tourId}
              icon={item.icon}
              title={item.label}
              selected={item.isActive}
              disabled={item.isDisabled}
              trailing={
                (item.trailing || item.attention) && (
                  <>
                    {item.trailing}
                    {item.attention && <AttentionDot tone={item.attention} />}
                  </>
                )
              }
              onClick={() => {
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
