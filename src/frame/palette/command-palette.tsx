import { useEffect, useState } from "react";
import { onPageKey } from "@/lib/overlays/page-keys";
import { isPaletteKey } from "./palette-key";
import { PalettePanel } from "./palette-panel";

export interface CommandPaletteProps {
  /** Called after the user selects a conversation. */
  readonly onChosen?: () => void;
}

/** The command palette, toggled with Ctrl+K or Cmd+K. */
export function CommandPalette({ onChosen }: CommandPaletteProps) {
  const [isOpen, setOpen] = useState(false);
  useEffect(() => onPageKey((event) => (isPaletteKey(event) ? () => setOpen(true) : undefined)), []);
  return isOpen && <PalettePanel onClose={() => setOpen(false)} onChosen={onChosen} />;
}
