import { shortcutLetter } from "@/lib/keyboard/shortcut-letter";

export function isPaletteKey(event: KeyboardEvent): boolean {
  return (event.ctrlKey || event.metaKey) && !event.shiftKey && !event.altKey && shortcutLetter(event) === "k";
}
