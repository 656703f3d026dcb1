import "@xterm/xterm/css/xterm.css";
import { ignored } from "@shared/errors/ignored";
import { FitAddon } from "@xterm/addon-fit";
import { Unicode11Addon } from "@xterm/addon-unicode11";
import { Terminal } from "@xterm/xterm";
import { RotateCw } from "lucide-react";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { isComposerField } from "@/lib/drafts/focus-composer";
import { keepLayout } from "@/lib/layout/layout-class";
import type { WorkspaceOwner } from "@/lib/workspace/workspace-file";
import { Button } from "@/ui";
import { connectShell } from "./shell-connection";
import type { TerminalStatus } from "./tab-list";
import { handleTerminalKey, handleTerminalRightClick } from "./terminal-keys";
import { terminalLinkProvider } from "./terminal-links";
import { TERMINAL_FONT, TERMINAL_OPTIONS } from "./terminal-options";

interface TerminalSessionProps extends WorkspaceOwner {
  readonly visible: boolean;
  readonly isFullScreen: boolean;
  readonly status: TerminalStatus;
  readonly onTitle: (title: string) => void;
  readonly onStatus: (status: TerminalStatus, detail: string) => void;
}

/** One shell. It keeps running while it is not visible, and ends when it unmounts. */
export function TerminalSession(props: TerminalSessionProps) {
  const { botId, threadId, visible, isFullScreen, status, onTitle, onStatus } = props;
  const container = useRef<HTMLDivElement>(null);
  const [terminal, setTerminal] = useState<Terminal>();
  const [reconnects, setReconnects] = useState(0);
  const reportTitle = useEffectEvent(onTitle);
  const reportStatus = useEffectEvent(onStatus);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `reconnects` replaces the shell
  useEffect(() => {
    if (!container.current) return undefined;
    const { terminal, close } = openTerminal(container.current);
    terminal.onTitleChange((title) => title.trim() && reportTitle(title.trim()));
    const endShell = connectShell(terminal, { botId, threadId }, (next, detail) => reportStatus(next, detail));
    setTerminal(terminal);
    return () => {
      endShell();
      close();
    };
  }, [botId, threadId, reconnects]);

  useEffect(keepLayout, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the button that toggles full screen takes the focus
  useEffect(() => {
    // Do not take focus from the composer: text that the user writes to the bot must not go to a shell.
    if (visible && !isComposerField(document.activeElement)) terminal?.focus();
  }, [visible, terminal, isFullScreen]);

  return (
    <div role="tabpanel" aria-label="Terminal" hidden={!visible} className="absolute inset-0 py-2 pl-3">
      <div ref={container} className="size-full overflow-hidden [&_.xterm-viewport]:bg-transparent!" />
      {(status === "closed" || status === "error") && (
        <Button
          icon={<RotateCw />}
          className="absolute right-4 bottom-3 z-10"
          onClick={() => setReconnects(reconnects + 1)}
        >
          Reconnect
        </Button>
      )}
    </div>
  );
}

/** Creates a terminal that follows the size of its container. */
function openTerminal(container: HTMLElement): { terminal: Terminal; close: () => void } {
  const terminal = new Terminal(TERMINAL_OPTIONS);
  const fitAddon = new FitAddon();
  terminal.loadAddon(fitAddon);
  // Without this addon, an emoji takes one column here but two in the shell, which then wraps lines at other places.
  terminal.loadAddon(new Unicode11Addon());
  terminal.unicode.activeVersion = "11";
  terminal.open(container);
  terminal.registerLinkProvider(terminalLinkProvider(terminal));
  terminal.attachCustomKeyEventHandler((event) => handleTerminalKey(terminal, event));
  terminal.element?.addEventListener("contextmenu", (event) => handleTerminalRightClick(terminal, event));
  terminal.textarea?.setAttribute("aria-description", "Ctrl+Shift+F6 leaves the terminal");
  const observer = new ResizeObserver(() => {
    if (container.clientWidth > 0) fitAddon.fit(); // A hidden shell keeps its size.
  });
  observer.observe(container);
  let isClosed = false;
  const setFont = () => {
    if (isClosed) return;
    terminal.options.fontFamily = TERMINAL_FONT;
    if (container.clientWidth > 0) fitAddon.fit();
  };
  document.fonts
    .load(`${terminal.options.fontSize}px ${TERMINAL_FONT}`)
    .then(setFont)
    .catch(ignored("the system's font stays"));
  return {
    terminal,
    close() {
      isClosed = true;
      observer.disconnect();
      terminal.dispose();
    },
  };
}
