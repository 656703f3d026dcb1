import { Bot, Check, ChevronDown, Code, PenTool } from "lucide-react";
import { type KeyboardEvent, useId, useRef } from "react";
import { host } from "../state/host";
import { runAction } from "../state/store";
import { Button } from "../ui/controls";

const MODES = [
  { id: "orvane", label: "Orvane", Icon: Bot, detail: "Your bots, threads and group chats" },
  { id: "code", label: "Code", Icon: Code, detail: "Coding agents on this computer" },
  { id: "design", label: "Design", Icon: PenTool, detail: "Artboards your agents can edit" },
].filter(({ id }) => id !== "design" || host.modes.includes(id));

const LABEL = `Switch between ${new Intl.ListFormat("en-GB").format(MODES.map(({ label }) => label))}`;

export function ModeSwitcher() {
  const menuId = useId();
  const menu = useRef<HTMLDivElement>(null);

  function switchMode(mode: string) {
    menu.current?.hidePopover();
    if (mode !== "code") runAction(() => host.invoke("orvane-host:switch", mode), "switch mode");
  }
  return (
    <>
      <Button look="plain" className="px-1.5" aria-label={`Code. ${LABEL}`} aria-haspopup="menu" popoverTarget={menuId}>
        <Code className="size-5 text-accent-text" />
        <span className="font-semibold text-ink">Code</span>
        <ChevronDown className="size-3 text-ink-tertiary" />
      </Button>
      <div
        ref={menu}
        id={menuId}
        popover="auto"
        role="menu"
        aria-label={LABEL}
        onToggle={({ newState, currentTarget }) =>
          newState === "open" && currentTarget.querySelector("button")?.focus()
        }
        onKeyDown={moveFocus}
        className="top-11.5 left-2.5 w-70 rounded-lg bg-card p-1 text-ink shadow-md"
      >
        {MODES.map(({ id, label, Icon, detail }) => (
          <button
            key={id}
            type="button"
            role="menuitemradio"
            aria-checked={id === "code"}
            onClick={() => switchMode(id)}
            className="flex w-full items-center gap-2.5 rounded-sm px-2 py-1.5 text-left -outline-offset-2 hover:bg-raised"
          >
            <Icon className="text-ink-secondary" />
            <span className="flex-1">
              {label} <span className="block text-sm text-ink-secondary">{detail}</span>
            </span>
            {id === "code" && <Check className="text-accent-text" />}
          </button>
        ))}
      </div>
    </>
  );
}

function moveFocus({ key, currentTarget: menu }: KeyboardEvent<HTMLElement>): void {
  if (key === "Tab") menu.hidePopover();
  const step = { ArrowDown: 1, ArrowUp: -1 }[key];
  const items = [...menu.querySelectorAll("button")];
  if (step) items.at((items.findIndex((item) => item.matches(":focus")) + step) % items.length)?.focus();
}
