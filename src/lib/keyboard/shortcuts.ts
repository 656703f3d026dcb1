import { belongsToComposition } from "./composition";
import { isMacPlatform } from "./mac-platform";

export interface Shortcut {
  readonly id: ShortcutId;
  readonly description: string;
  /** One text for each cap: on a Mac, and elsewhere. */
  readonly macKeys: readonly string[];
  readonly keys: readonly string[];
}

export interface ShortcutGroup {
  readonly name: string;
  readonly shortcuts: readonly Shortcut[];
}

export type ShortcutId =
  | "command-palette"
  | "new-bot"
  | "jump-bot"
  | "switch-bot"
  | "find-conversation"
  | "send-message"
  | "new-line"
  | "edit-last-message"
  | "close-panel"
  | "shortcuts-cheat-sheet"
  | "save-bulletin"
  | "reorder-section";

/** The keys that the app answers, as the sheet of shortcuts lists them. */
export const SHORTCUT_GROUPS: readonly ShortcutGroup[] = [
  {
    name: "Navigation",
    shortcuts: [
      shortcut("command-palette", "Open command palette (switcher & transcript search)", "⌘ K", "Ctrl K"),
      shortcut("new-bot", "Create a new bot", "⌘ N", "Ctrl N"),
      shortcut("jump-bot", "Jump to bot 1–9 in the roster", "⌘ 1–9", "Ctrl 1–9"),
      shortcut("switch-bot", "Switch to previous / next bot", "⌘ ⇧ [_/_]", "Ctrl Shift [_/_]"),
      shortcut("find-conversation", "Find in conversation", "⌘ F", "Ctrl F"),
    ],
  },
  {
    name: "Chat & Composer",
    shortcuts: [
      shortcut("send-message", "Send message", "Return", "Enter"),
      shortcut("new-line", "Insert new line without sending", "⇧ Return", "Shift Enter"),
      shortcut("edit-last-message", "Edit last message (when composer is empty)", "↑", "↑"),
      shortcut("close-panel", "Close active drawer, modal, or find bar", "Esc", "Esc"),
      shortcut("shortcuts-cheat-sheet", "Show keyboard shortcuts cheat sheet", "⌘ /", "Ctrl /"),
    ],
  },
  {
    name: "Management & Groups",
    shortcuts: [
      shortcut("save-bulletin", "Save group instruction changes", "⌘ Return", "Ctrl Enter"),
      shortcut("reorder-section", "Reorder sidebar sections (focus a section heading)", "⌥ ↑_/_↓", "Alt ↑_/_↓"),
    ],
  },
];

export function shortcutKeys({ macKeys, keys }: Shortcut): readonly string[] {
  return isMacPlatform() ? macKeys : keys;
}

/** For a hint beside what the shortcut does: "Ctrl N". */
export function shortcutLabel(id: ShortcutId): string {
  const found = SHORTCUT_GROUPS.flatMap(({ shortcuts }) => shortcuts).find((candidate) => candidate.id === id);
  return found ? shortcutKeys(found).join(" ") : "";
}

/** Those whose description, group or keys hold the words. */
export function filterShortcuts(query: string): readonly ShortcutGroup[] {
  const words = query.trim().toLowerCase();
  return SHORTCUT_GROUPS.map((group) => ({
    ...group,
    shortcuts: group.shortcuts.filter((candidate) =>
      [candidate.description, group.name, shortcutKeys(candidate).join(" ")].some((text) =>
        text.toLowerCase().includes(words),
      ),
    ),
  })).filter(({ shortcuts }) => shortcuts.length > 0);
}

/** Whether a key press asks for the sheet of shortcuts, and is no character that somebody types. */
export function isShortcutsKey(event: KeyboardEvent): boolean {
  if (event.defaultPrevented || event.altKey || belongsToComposition(event)) return false;
  const isCommand = event.metaKey || event.ctrlKey;
  const isAsked = isCommand ? event.key === "/" && !event.shiftKey : event.key === "?";
  return isAsked && !(event.target instanceof Element && event.target.closest(TYPED_IN));
}

const TYPED_IN = 'input, textarea, select, dialog, [role="dialog"], [contenteditable]:not([contenteditable="false"])';

/** Caps are parted by blanks; a blank within one is written "_". */
function shortcut(id: ShortcutId, description: string, macKeys: string, keys: string): Shortcut {
  const caps = (text: string) => text.split(" ").map((cap) => cap.replaceAll("_", " "));
  return { id, description, macKeys: caps(macKeys), keys: caps(keys) };
}
