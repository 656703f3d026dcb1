import "@/ui/page.css";
import { Terminal } from "@xterm/xterm";
import { createRoot } from "react-dom/client";
import { TERMINAL_OPTIONS } from "@/computer/terminal/terminal-options";
import { TerminalTabs } from "@/computer/terminal/terminal-tabs";

declare global {
  interface Window {
    /** Connects a terminal to the socket. Returns the milliseconds until it has processed the title "done". */
    timePrinting(kind: "panel" | "bare", wsUrl: string): Promise<number>;
  }
}

/** The size of the panel's terminal, which the bare terminal uses too. */
let size = { cols: 80, rows: 24 };

window.timePrinting = async (kind, wsUrl) => {
  const container = document.body.appendChild(document.createElement("div"));
  container.style.cssText = "display: flex; width: 800px; height: 600px";
  const start = performance.now();
  const close = await (kind === "panel" ? printInPanel : printInBareTerminal)(container, wsUrl);
  const elapsed = performance.now() - start;
  close();
  container.remove();
  return elapsed;
};

function printInPanel(container: HTMLElement, wsUrl: string): Promise<() => void> {
  window.fetch = async (_, request) => {
    if (request?.method === "PATCH") size = JSON.parse(String(request.body)).size;
    return Response.json({ ptyId: "p", wsUrl, cwd: "/workspace" });
  };
  const root = createRoot(container);
  // Each run gets a new thread: a thread's tabs keep their titles.
  const threadId = crypto.randomUUID();
  root.render(<TerminalTabs bot={{ id: "b", threadId }} visible isFullScreen={false} />);
  return new Promise((resolve) => {
    const timer = setInterval(() => {
      if (container.querySelector("[role=tab]")?.textContent !== "done") return;
      clearInterval(timer);
      resolve(() => root.unmount());
    }, 10);
  });
}

function printInBareTerminal(container: HTMLElement, wsUrl: string): Promise<() => void> {
  const terminal = new Terminal({ ...TERMINAL_OPTIONS, ...size });
  terminal.open(container);
  const socket = new WebSocket(wsUrl);
  socket.onmessage = ({ data }) => terminal.write(data);
  return new Promise((resolve) => {
    terminal.onTitleChange(() =>
      resolve(() => {
        socket.close();
        terminal.dispose();
      }),
    );
  });
}
