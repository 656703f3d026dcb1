import type { Terminal } from "@xterm/xterm";
import { RotateCw } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { isComposerField } from "@/lib/drafts/focus-composer";
import { lockLayout } from "@/lib/layout/layout-class";
import { Button } from "@/ui";
import { hasEnded, type TerminalTab } from "./tab-list";
import type { ThreadShells } from "./thread-shells";

interface TerminalSessionProps {
  readonly shells: ThreadShells;
  readonly tab: TerminalTab;
  readonly visible: boolean;
  readonly isFullScreen: boolean;
}

/** Shows one shell, which keeps running after this has unmounted. */
export function TerminalSession({ shells, tab, visible, isFullScreen }: TerminalSessionProps) {
  const { id } = tab;
  const container = useRef<HTMLDivElement>(null);
  const [terminal, setTerminal] = useState<Terminal>();
  const [reconnects, setReconnects] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `reconnects` replaces the shell
  useEffect(() => {
    if (!container.current) return undefined;
    const { terminal, hide } = shells.showShell(id, container.current);
    setTerminal(terminal);
    return hide;
  }, [shells, id, reconnects]);

  useEffect(lockLayout, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the button that toggles full screen takes the focus
  useEffect(() => {
    // Do not take focus from the composer: text that the user writes to the bot must not go to a shell.
    if (visible && !isComposerField(document.activeElement)) terminal?.focus();
  }, [visible, terminal, isFullScreen]);

  function reconnect() {
    shells.endShell(id);
    setReconnects(reconnects + 1);
  }
  return (
    <div role="tabpanel" aria-label="Terminal" hidden={!visible} className="absolute inset-0 py-2 pl-3">
      <div ref={container} className="size-full" />
      {hasEnded(tab) && (
        <Button icon={<RotateCw />} className="absolute right-4 bottom-3 z-10" onClick={reconnect}>
          Reconnect
        </Button>
      )}
    </div>
  );
}
