import { desktopBridge } from "@/lib/bridge/bridge";
import { isImeComposing } from "./composition";
import { isMacPlatform } from "./mac-platform";
import type { SendKey } from "./send-key";

export interface Shortcut {
  readonly id: string;
  readonly description: string;
  /** One label per key, as printed on the user's keyboard. */
  readonly keys: readonly string[];
}

export interface ShortcutGroup {
  readonly category: string;
  readonly items: readonly Shortcut[];
}

export const BRACKETS = "[ / ]";

type Row = readonly [id: string, keys: string, description: string];

const SHORTCUT_GROUPS: Readonly<Record<string, readonly Row[]>> = {
  Navigation: [
    ["command-palette", "Ctrl+K", "Open command palette (switcher & transcript search)"],
    ["new-bot", "Ctrl+N", "Create a new bot"],
    ["jump-bot", "Ctrl+1–9", "Jump to bot 1–9 in the roster"],
    ["switch-bot", `Ctrl+Shift+${BRACKETS}`, "Switch to previous / next bot"],
    ["history", "Alt+← / →", "Go back / forward through conversations"],
    ["find-conversation", "Ctrl+F", "Find in conversation"],
    ["quick-ask", "Control+Alt+Space", "Ask a bot from anywhere"],
    ["settings", "Ctrl+,", "Open settings"],
  ],
  "Chat & Composer": [
    ["send-message", "Enter", "Send message"],
    ["new-line", "Shift+Enter", "Insert new line without sending"],
    ["edit-last-message", "↑", "Edit last message (when composer is empty)"],
    ["voice-message", "Ctrl+Shift+D", "Start / send a voice message"],
    ["close-panel", "Esc", "Close active drawer, modal, or find bar"],
    ["shortcuts-cheat-sheet", "Ctrl+/", "Show keyboard shortcuts cheat sheet"],
  ],
  "Management & Groups": [
    ["save-bulletin", "Ctrl+Enter", "Save group instruction changes"],
    ["reorder-section", "Alt+↑ / ↓", "Reorder sidebar sections (focus a section heading)"],
  ],
  Terminal: [
    ["new-terminal", "Ctrl+Shift+T", "New terminal tab"],
    ["close-terminal", "Ctrl+Shift+W", "Close terminal tab"],
    ["switch-terminal", "Control+Tab", "Next terminal tab (with Shift: previous)"],
    ["leave-terminal", "Ctrl+Shift+F6", "Leave the terminal for its tabs"],
  ],
};

/** Mac symbols by key name. "Ctrl" means Command on a Mac; "Control" is the Control key on every system. */
const MAC_KEYS: Readonly<Record<string, string>> = { Ctrl: "⌘", Control: "⌃", Shift: "⇧", Alt: "⌥", Enter: "Return" };

/** Key names that depend on the send-key setting: where Enter does not send, it inserts a line break. */
const SEND_KEYS: Readonly<Record<SendKey, Readonly<Record<string, string>>>> = {
  enter: {},
  "shift-enter": { "send-message": "Shift+Enter", "new-line": "Enter" },
  "mod-enter": { "send-message": "Ctrl+Enter", "new-line": "Enter" },
};

/** The shortcuts available on this platform with these settings. `brackets` is the label of the "[" and "]" keys. */
export function shortcutGroups(
  sendKey: SendKey = "enter",
  isMac = isMacPlatform(),
  brackets = BRACKETS,
): readonly ShortcutGroup[] {
  const taken = [
    ...(isBrowserTab() ? browserReservedShortcuts(isMac) : []),
    ...(desktopBridge() && isMac ? [] : ["settings"]), // only the menu bar of macOS has this shortcut
  ];
  return Object.entries(SHORTCUT_GROUPS).map(([category, rows]) => ({
    category,
    items: rows
      .filter(([id]) => !taken.includes(id))
      .map(([id, keys, description]) => ({
        id,
        description,
        keys: (SEND_KEYS[sendKey][id] ?? keys).split("+").map(keyLabel),
      })),
  }));

  function keyLabel(key: string): string {
    if (key === BRACKETS) return brackets;
    if (isMac) return MAC_KEYS[key] ?? key;
    return key === "Control" ? "Ctrl" : key;
  }
}

/** Filters shortcuts by description, keys or category. */
export function filterShortcuts(groups: readonly ShortcutGroup[], query: string): readonly ShortcutGroup[] {
  const words = query.trim().toLowerCase();
  return groups
    .map(({ category, items }) => ({
      category,
      items: items.filter(({ description, keys }) =>
        [description, category, keys.join(" ")].some((text) => text.toLowerCase().includes(words)),
      ),
    }))
    .filter(({ items }) => items.length > 0);
}

/** A shortcut's keys as text, such as "Ctrl K"; undefined if the shortcut is unavailable. */
export function shortcutLabel(id: string): string | undefined {
  const items = shortcutGroups().flatMap((group) => group.items);
  return items.find((item) => item.id === id)?.keys.join(" ");
}

/** Whether a key press opens the shortcuts dialog. Never true in text fields or dialogs. */
export function isShortcutsKey(event: KeyboardEvent): boolean {
  if (event.defaultPrevented || isImeComposing(event) || event.altKey) return false;
  const hasCommandKey = event.ctrlKey || event.metaKey;
  const isHelpKey = hasCommandKey ? event.key === "/" : event.key === "?";
  return isHelpKey && !isTextEntryTarget(event.target);
}

function isTextEntryTarget(target: EventTarget | null): boolean {
  if (!(target instanceof HTMLElement)) return false;
  return target.isContentEditable || target.closest("input, textarea, select, dialog, [role=dialog]") !== null;
}

function isBrowserTab(): boolean {
  return !desktopBridge() && globalThis.matchMedia?.("(display-mode: browser)").matches === true;
}

/** The ids of shortcuts whose keys a browser tab reserves. */
function browserReservedShortcuts(isMac: boolean): readonly string[] {
  const taken = ["new-bot", "new-terminal", "close-terminal", "switch-terminal"];
  return isMac ? [...taken, "switch-bot"] : taken;
}
