import { useEffect, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { onPageKey } from "@/lib/overlays/page-keys";
import { QuickAskPanel } from "./quick-ask-panel";

/**
 * Lets the user jump to a conversation, or message a bot without opening its chat first. Opens with Ctrl+Alt+Space or
 * the desktop shell's global shortcut.
 */
export function QuickAsk() {
  const [isOpen, setOpen] = useState(false);
  const [shortcut, setShortcut] = useState("Ctrl+Alt+Space");
  useEffect(() => onPageKey((event) => (isQuickAskKey(event) ? () => setOpen(true) : undefined)), []);
  useEffect(
    () =>
      desktopBridge()?.onQuickSwitcher?.((keys) => {
        if (keys) setShortcut(keys.replace("Control", "Ctrl"));
        setOpen(true);
      }),
    [],
  );
  return isOpen && <QuickAskPanel shortcut={shortcut} onClose={() => setOpen(false)} />;
}

function isQuickAskKey({ code, ctrlKey, altKey }: KeyboardEvent): boolean {
  return code === "Space" && ctrlKey && altKey;
}
