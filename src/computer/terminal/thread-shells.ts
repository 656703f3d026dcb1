import "@xterm/xterm/css/xterm.css";
import { ignored } from "@shared/errors/ignored";
import { FitAddon } from "@xterm/addon-fit";
import { Unicode11Addon } from "@xterm/addon-unicode11";
import { Terminal } from "@xterm/xterm";
import { Observable } from "@/lib/observable/observable";
import type { WorkspaceOwner } from "@/lib/workspace/workspace-file";
import { scrollByTouch } from "./scroll-by-touch";
import { connectShell } from "./shell-connection";
import { FIRST_TAB_LIST, hasEnded, type TabAction, type TabList, tabListReducer } from "./tab-list";
import { handleTerminalKey, handleTerminalRightClick } from "./terminal-keys";
import { terminalLinkHandler, terminalLinkProvider } from "./terminal-links";
import { TERMINAL_FONT, TERMINAL_OPTIONS } from "./terminal-options";

interface Shell {
  readonly terminal: Terminal;
  /** Contains the terminal. The panel shows it while the thread is open. */
  readonly element: HTMLElement;
  readonly end: () => void;
}

/**
 * The shells of one thread. They outlive the panel: leaving a thread must not end the editor or server that runs there.
 * A shell ends with its tab, its computer or the page.
 */
export class ThreadShells {
  readonly tabs = new Observable<TabList>(FIRST_TAB_LIST);
  readonly #owner: WorkspaceOwner;
  readonly #shells = new Map<number, Shell>();

  constructor(owner: WorkspaceOwner) {
    this.#owner = owner;
  }

  readonly dispatch = (action: TabAction): void => {
    this.tabs.change(tabListReducer(this.tabs.get(), action));
    if (action.type === "close") this.endShell(action.id);
  };

  /** Shows a tab's shell in a container, and starts it the first time. Returns the function that removes it again. */
  showShell(id: number, container: HTMLElement): { readonly terminal: Terminal; readonly hide: () => void } {
    const shell = this.#shells.get(id);
    if (shell) container.append(shell.element);
    const { terminal, element } = shell ?? this.#startShell(id, container);
    return { terminal, hide: () => element.remove() };
  }

  endShell(id: number): void {
    this.#shells.get(id)?.end();
    this.#shells.delete(id);
  }

  /** Closes the tabs of ended shells, so that the user finds a new one on their return. */
  closeEnded(): void {
    for (const { id } of this.tabs.get().tabs.filter(hasEnded)) this.dispatch({ type: "close", id });
  }

  #startShell(id: number, container: HTMLElement): Shell {
    const element = document.createElement("div");
    element.className = "size-full overflow-hidden [&_.xterm-viewport]:bg-transparent!";
    container.append(element); // The terminal measures its characters when it opens.
    const { terminal, close } = openTerminal(element, this.#owner);
    const updateTab = (change: Extract<TabAction, { type: "update" }>["change"]) =>
      this.dispatch({ type: "update", id, change });
    terminal.onTitleChange((title) => title.trim() && updateTab({ title: title.trim() }));
    const disconnect = connectShell(terminal, this.#owner, (status, detail) => updateTab({ status, detail }));
    const closeShell = () => {
      disconnect();
      close();
      element.remove();
    };
    const shell = { terminal, element, end: closeShell };
    this.#shells.set(id, shell);
    return shell;
  }
}

const threads = new Map<string, ThreadShells>();

export function shellsOf(owner: WorkspaceOwner): ThreadShells {
  const key = `${owner.botId}/${owner.threadId}`;
  const shells = threads.get(key) ?? new ThreadShells(owner);
  threads.set(key, shells);
  return shells;
}

/** Creates a terminal that follows the size of its container. */
function openTerminal(container: HTMLElement, owner: WorkspaceOwner): { terminal: Terminal; close: () => void } {
  const terminal = new Terminal(TERMINAL_OPTIONS);
  const fitAddon = new FitAddon();
  terminal.loadAddon(fitAddon);
  // Without this addon, an emoji takes one column here but two in the shell, which then wraps lines at other places.
  terminal.loadAddon(new Unicode11Addon());
  terminal.unicode.activeVersion = "11";
  terminal.open(container);
  terminal.registerLinkProvider(terminalLinkProvider(terminal, owner));
  terminal.options.linkHandler = terminalLinkHandler(terminal, owner);
  terminal.attachCustomKeyEventHandler((event) => handleTerminalKey(terminal, event));
  terminal.element?.addEventListener("contextmenu", (event) => handleTerminalRightClick(terminal, event));
  scrollByTouch(terminal);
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
