import type { CodePage, CodeRuntime } from "@shared/code/desktop-modules";
import { z } from "zod";
import type { Rectangle } from "../host/app-window";
import type { EmbeddedWindow } from "../host/embedded/embedded-application";

const POP_OUT_ROUTE = /^\/h\/[\w.~%-]+\/workspace\/[\w.~%-]+(\?open=[\w.~%-]+)?$/;
const SIZE = { width: 900, height: 760 };
const OFFSET = 48;

export const popOutRequest = z.object({
  route: z.string().regex(POP_OUT_ROUTE),
  dockBack: z.record(z.string(), z.unknown()),
  /** Unsent messages by key. They are passed along because a pop-out does not share the opening page's storage. */
  drafts: z.record(z.string(), z.string()).default({}),
});

const changedDraft = z.object({ key: z.string(), text: z.string() });

export interface ParentWindow extends Pick<EmbeddedWindow, "bounds"> {
  /** If this returns a promise, it resolves once the window is in front. */
  focus(): void | Promise<void>;
  /** Whether the user has minimised the window or closed it into the tray. `focus` would show it again. */
  readonly isOutOfSight?: () => Promise<boolean>;
}

interface Pane {
  readonly route: string;
  readonly window: EmbeddedWindow;
  readonly parent: ParentWindow;
  /** The page that opened the pop-out. */
  readonly origin: CodePage;
  /** What that page needs to show the pane again. */
  readonly dockBack: Readonly<Record<string, unknown>>;
  /** The current drafts, which the pop-out also reads after a reload. */
  drafts: Readonly<Record<string, string>>;
}

/** Windows that show one pane of the code application. Closing one hands its pane back to the page that opened it. */
export class PopOuts {
  readonly #mainWindow: ParentWindow;
  readonly #openWindow: (route: string, bounds: Rectangle) => Promise<EmbeddedWindow>;
  /** Open pop-outs by the id of their page. */
  readonly #panes = new Map<number, Pane>();

  constructor(mainWindow: ParentWindow, openWindow: (route: string, bounds: Rectangle) => Promise<EmbeddedWindow>) {
    this.#mainWindow = mainWindow;
    this.#openWindow = openWindow;
  }

  register(runtime: CodeRuntime): void {
    runtime.handle("orvane:window:popOutPane", (page, request) => this.#open(page, request));
    runtime.handle("orvane:window:isPanePopOut", (page) => this.#panes.has(page.id));
    // After a reload, the page asks which of its panes are open in their own windows, so that it omits them.
    runtime.handle("orvane:window:openPanes", (page) =>
      [...this.#panes.values()].filter(({ origin }) => origin.id === page.id).map(({ dockBack }) => dockBack),
    );
    runtime.handle("orvane:window:dockBackPane", (page) => {
      const pane = this.#panes.get(page.id);
      pane?.origin.send("havrel:event:pane-show", pane.dockBack);
      pane?.parent.focus();
      pane?.window.close();
    });
    runtime.handle("orvane:window:paneDrafts", (page) => this.#panes.get(page.id)?.drafts ?? {});
    runtime.handle("orvane:window:shareDraft", (page, draft) => {
      const pane = this.#panes.get(page.id);
      if (!pane) return;
      const { key, text } = changedDraft.parse(draft);
      pane.drafts = { ...pane.drafts, [key]: text };
      pane.origin.send("havrel:event:pane-draft", { key, text });
    });
  }

  /** Brings the pop-out of a chat in front of the main window, if there is one. */
  async showChat(agentId: string): Promise<void> {
    const pane = [...this.#panes.values()].find(({ route }) => route.endsWith(`?open=${agentId}`));
    if (!pane) return;
    // A click on a notification also brings the main window forward. Wait for that, or it would cover the pop-out.
    await this.#mainWindow.focus();
    pane.window.focus();
  }

  closeAll(): void {
    for (const { window } of this.#panes.values()) window.close();
  }

  async #open(origin: CodePage, request: unknown): Promise<boolean> {
    const { data } = popOutRequest.safeParse(request);
    if (!data) return false;
    const parent: ParentWindow = this.#panes.get(origin.id)?.window ?? this.#mainWindow;
    try {
      const { x, y } = await parent.bounds();
      const window = await this.#openWindow(data.route, { x: x + OFFSET, y: y + OFFSET, ...SIZE });
      const { route, dockBack, drafts } = data;
      this.#panes.set(window.page.id, { route, window, parent, origin, dockBack, drafts });
      window.closed.then(async () => {
        this.#panes.delete(window.page.id);
        origin.send("havrel:event:pane-dock-back", dockBack);
        if (!(await parent.isOutOfSight?.())) parent.focus();
      });
      return true;
    } catch (error) {
      console.warn("[code] pop-out load failed", error);
      return false;
    }
  }
}
