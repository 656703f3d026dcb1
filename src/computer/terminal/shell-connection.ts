import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { statusOf } from "@shared/errors/status";
import type { Terminal } from "@xterm/xterm";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { TerminalPty } from "@/lib/records/computer";
import type { WorkspaceOwner } from "@/lib/workspace/workspace-file";
import { OutputQueue } from "./output-queue";
import type { TerminalStatus } from "./tab-list";

const RESIZE_DEBOUNCE_MS = 150;
/**
 * How long to wait for output after Enter before reconnecting. A shell echoes Enter even while it hides a password, so
 * the connection is dead if nothing arrives.
 */
const ECHO_TIMEOUT_MS = 3000;
const CTRL_C = "\x03";
/** The escape sequences around pasted text in bracketed paste mode. */
const PASTE_START = "\x1b[200~";
const PASTE_END = "\x1b[201~";

const dimText = (text: string) => `\x1b[2m${text}\x1b[0m`;
const redText = (text: string) => `\x1b[31m${text}\x1b[0m`;

/**
 * Starts a shell on a thread's computer and connects the terminal to it. Returns the function that ends the shell, even
 * if it is still being created.
 */
export function connectShell(
  terminal: Terminal,
  { botId, threadId }: WorkspaceOwner,
  onStatus: (status: TerminalStatus, detail: string) => void,
): () => void {
  const route = `/api/bots/${encodeURIComponent(botId)}/terminal`;
  const ptyRoute = ({ ptyId }: TerminalPty) => `${route}/${encodeURIComponent(ptyId)}`;
  const lifetime = new AbortController();
  const { signal } = lifetime;

  onStatus("starting", "");
  terminal.writeln(dimText("Starting a shell on this bot's computer…"));
  fetchLocalApi<TerminalPty>(route, { method: "POST", json: { threadId } })
    .then((pty) => (signal.aborted ? removePty(pty) : attach(pty)))
    .catch((error) => {
      if (signal.aborted) return;
      onStatus("error", reasonOf(error));
      terminal.writeln(`\r\n${redText(reasonOf(error))}`);
    });
  return () => lifetime.abort();

  function attach(pty: TerminalPty): void {
    let socket = openSocket(pty);
    const output = new OutputQueue(terminal);
    let hasOpened = false;
    let hasFailed = false;
    let resizeTimer: ReturnType<typeof setTimeout> | undefined;
    let echoTimer: ReturnType<typeof setTimeout> | undefined;

    const sendInput = (text: string) => {
      if (socket.readyState !== WebSocket.OPEN) return;
      // A real terminal also flushes its output on an interrupt.
      if (text === CTRL_C) output.interrupt();
      else output.resume();
      socket.send(new TextEncoder().encode(removePastedControls(text)));
      if (text.includes("\r")) echoTimer ??= setTimeout(reconnect, ECHO_TIMEOUT_MS);
    };
    const stopEchoTimer = () => {
      clearTimeout(echoTimer);
      echoTimer = undefined;
    };
    const scheduleResize = () => {
      clearTimeout(resizeTimer);
      resizeTimer = setTimeout(() => {
        if (socket.readyState === WebSocket.OPEN) updatePty(pty).catch(ignored("the shell keeps its previous size"));
      }, RESIZE_DEBOUNCE_MS);
    };
    const subscriptions = [terminal.onData(sendInput), terminal.onResize(scheduleResize)];

    socket.onopen = () => {
      hasOpened = true;
      onStatus("connected", pty.cwd);
      terminal.write("\x1b[H\x1b[2J"); // Clears the screen. Unlike `clear()`, this is queued after the starting line.
      scheduleResize();
    };
    const handleClose = () => {
      if (!hasFailed) onStatus("closed", "");
      output.push(`\r\n${dimText("— shell closed —")}\r\n`);
      if (!hasOpened) removePty(pty);
    };
    const receiveFrom = (connected: WebSocket) => {
      socket = connected;
      socket.binaryType = "arraybuffer";
      // xterm decodes bytes as a stream, so a character may be split over two messages.
      socket.onmessage = ({ data }) => {
        stopEchoTimer();
        output.push(typeof data === "string" ? data : new Uint8Array(data));
      };
      socket.onerror = () => {
        hasFailed = true;
        onStatus("error", "The connection to the computer failed");
      };
      socket.onclose = handleClose;
    };
    receiveFrom(socket);

    // Replaces the connection. After a change of the network, the old one is dead but stays open for minutes, while the
    // shell itself keeps running.
    const reconnect = async () => {
      stopEchoTimer();
      const previous = socket;
      if (previous.readyState !== WebSocket.OPEN || !previous.onclose) return;
      previous.onclose = null; // not the end of the shell: the computer closes this connection when it accepts the next
      const keepPrevious = () => {
        if (signal.aborted) return;
        if (previous.readyState === WebSocket.OPEN) previous.onclose = handleClose;
        else handleClose();
      };
      try {
        const { wsUrl } = await updatePty(pty); // the token in the first URL expires
        if (signal.aborted) return;
        const next = new WebSocket(wsUrl);
        next.onopen = () => {
          previous.onmessage = previous.onerror = null;
          if (signal.aborted) next.close();
          else receiveFrom(next);
        };
        next.onclose = keepPrevious;
      } catch (error) {
        keepPrevious();
        if (statusOf(error) === 404) previous.close(); // the shell has ended meanwhile
      }
    };
    addEventListener("online", reconnect, { signal });
    signal.addEventListener("abort", () => {
      clearTimeout(resizeTimer);
      stopEchoTimer();
      output.discard();
      for (const subscription of subscriptions) subscription.dispose();
      socket.onopen = socket.onmessage = socket.onerror = socket.onclose = null;
      const isRemoved = !hasOpened && socket.readyState === WebSocket.CLOSED;
      socket.close();
      if (!isRemoved) removePty(pty);
    });
  }

  function openSocket(pty: TerminalPty): WebSocket {
    try {
      return new WebSocket(pty.wsUrl);
    } catch (error) {
      removePty(pty);
      throw error;
    }
  }

  /** Sends the terminal's size to the shell. Resolves with the URL for a new connection to it. */
  function updatePty(pty: TerminalPty): Promise<Pick<TerminalPty, "wsUrl">> {
    const json = { threadId: pty.threadId, size: { cols: terminal.cols, rows: terminal.rows } };
    return fetchLocalApi(ptyRoute(pty), { method: "PATCH", json });
  }

  function removePty(pty: TerminalPty): void {
    const url = `${ptyRoute(pty)}?${new URLSearchParams({ threadId: pty.threadId })}`;
    fetchLocalApi(url, { method: "DELETE" }).catch(ignored("the thread may be gone, and its shells with it"));
  }
}

/**
 * Removes control characters from pasted text, except tabs and line breaks. Otherwise, copied text could contain the
 * escape sequence that ends the paste, and the shell would run the rest of the text as commands.
 */
function removePastedControls(input: string): string {
  if (!input.startsWith(PASTE_START)) return input;
  const pasted = input.slice(PASTE_START.length, -PASTE_END.length);
  return PASTE_START + pasted.replace(/[^\P{Cc}\t\r]/gu, "") + PASTE_END;
}
