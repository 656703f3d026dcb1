import { desktopBridge } from "@/lib/bridge/bridge";
import { isBuilt, type Screen } from "@/lib/layout/built-screens";
import { belongsToComposition } from "./composition";
import { isMacPlatform } from "./mac-platform";
import type { SendKey } from "./send-key";

export interface Shortcut {
  readonly id: string;
  readonly description: string;
  /** What stands on the keys that the person has, a text for each. */
  readonly keys: readonly string[];
}

export interface ShortcutGroup {
  readonly category: string;
  readonly items: readonly Shortcut[];
}

export const BRACKETS = "[ / ]";

/** Some wait for the screen that they belong to. */
type Row = readonly [id: string, keys: string, description: string, screen?: Screen];

const GROUPS: Readonly<Record<string, readonly Row[]>> = {
  Navigation: [
    ["command-palette", "Ctrl+K", "Open command palette (switcher & transcript search)"],
    ["new-bot", "Ctrl+N", "Create a new bot"],
    ["jump-bot", "Ctrl+1–9", "Jump to bot 1–9 in the roster"],
    ["switch-bot", `Ctrl+Shift+${BRACKETS}`, "Switch to previous / next bot"],
    ["find-conversation", "Ctrl+F", "Find in conversation"],
  ],
  "Chat & Composer": [
    ["send-message", "Enter", "Send message"],
    ["new-line", "Shift+Enter", "Insert new line without sending"],
    ["edit-last-message", "↑", "Edit last message (when composer is empty)"],
    ["close-panel", "Esc", "Close active drawer, modal, or find bar"],
    ["shortcuts-cheat-sheet", "Ctrl+/", "Show keyboard shortcuts cheat sheet"],
  ],
  "Management & Groups": [
    ["save-bulletin", "Ctrl+Enter", "Save group instruction changes", "group-chats"],
    ["reorder-section", "Alt+↑ / ↓", "Reorder sidebar sections (focus a section heading)"],
  ],
};

const MAC_KEYS: Readonly<Record<string, string>> = { Ctrl: "⌘", Shift: "⇧", Alt: "⌥", Enter: "Return" };

/** With another key for sending, Enter breaks the line. */
const SEND_KEYS: Readonly<Record<SendKey, Readonly<Record<string, string>>>> = {
  enter: {},
  "shift-enter": { "send-message": "Shift+Enter", "new-line": "Enter" },
  "mod-enter": { "send-message": "Ctrl+Enter", "new-line": "Enter" },
};

/** The shortcuts as they work here and now. `brackets` tells what stands on the keys of "[" and "]". */
export function shortcutGroups(
  sendKey: SendKey = "enter",
  isMac = isMacPlatform(),
  brackets = BRACKETS,
): readonly ShortcutGroup[] {
  const taken = isBrowserTab() ? keysOfBrowser(isMac) : [];
  return Object.entries(GROUPS).map(([category, rows]) => ({
    category,
    items: rows
      .filter(([id, , , screen]) => !taken.includes(id) && (!screen || isBuilt(screen)))
      .map(([id, keys, description]) => ({
        id,
        description,
        keys: (SEND_KEYS[sendKey][id] ?? keys).split("+").map(signOf),
      })),
  }));

  function signOf(key: string): string {
    if (key === BRACKETS) return brackets;
    return isMac ? (MAC_KEYS[key] ?? key) : key;
  }
}

/** Keeps what a search finds, by its words, its keys or its category. */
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

/** The keys of a shortcut for a hint beside what it does, such as "Ctrl K"; nothing where it does not work. */
export function shortcutLabel(id: string): string | undefined {
  const items = shortcutGroups().flatMap((group) => group.items);
  return items.find((item) => item.id === id)?.keys.join(" ");
}

/** Whether a key press asks for the sheet of shortcuts. Whoever types means the sign. */
export function isShortcutsKey(event: KeyboardEvent): boolean {
  if (event.defaultPrevented || belongsToComposition(event) || event.altKey) return false;
  const hasCommandKey = event.ctrlKey || event.metaKey;
  const isAsked = hasCommandKey ? event.key === "/" : event.key === "?";
  return isAsked && !isTypingPlace(event.target);
}

function isTypingPlace(target: EventTarget | null): boolean {
  if (!(target instanceof HTMLElement)) return false;
  return target.isContentEditable || target.closest("input, textarea, select, dialog, [role=dialog]") !== null;
}

function isBrowserTab(): boolean {
  return !desktopBridge() && globalThis.matchMedia?.("(display-mode: browser)").matches === true;
}

/** A browser never lets the pages in its tabs have these. */
function keysOfBrowser(isMac: boolean): readonly string[] {
  return isMac ? ["new-bot", "switch-bot"] : ["new-bot"];
}
