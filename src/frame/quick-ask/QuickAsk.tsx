import { useEffect, useState } from "react";
import { onPageKey } from "@/lib/overlays/page-keys";
import { QuickAskPanel } from "./QuickAskPanel";

/** Opens with Ctrl+Alt+Space: leads to any conversation, or asks a bot without opening its own first. */
export function QuickAsk() {
  const [isOpen, setOpen] = useState(false);
  useEffect(() => onPageKey((event) => (isQuickAskKey(event) ? () => setOpen(true) : undefined)), []);
  return isOpen && <QuickAskPanel shortcut="Ctrl+Alt+Space" onClose={() => setOpen(false)} />;
}

function isQuickAskKey({ code, ctrlKey, altKey }: KeyboardEvent): boolean {
  return code === "Space" && ctrlKey && altKey;
}
