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
});

type ParentWindow = Pick<EmbeddedWindow, "bounds" | "focus">;

/** Windows that show one pane of the code application. Closing one hands its pane back to the page that opened it. */
export class PopOuts {
  readonly #mainWindow: ParentWindow;
  readonly #openWindow: (route: string, bounds: Rectangle) => Promise<EmbeddedWindow>;
  /** By the id of their page. */
  readonly #windows = new Map<number, EmbeddedWindow>();

  constructor(mainWindow: ParentWindow, openWindow: (route: string, bounds: Rectangle) => Promise<EmbeddedWindow>) {
    this.#mainWindow = mainWindow;
    this.#openWindow = openWindow;
  }

  register(runtime: CodeRuntime): void {
    runtime.handle("orvane:window:popOutPane", (page, request) => this.#open(page, request));
    runtime.handle("orvane:window:isPanePopOut", (page) => this.#windows.has(page.id));
    runtime.handle("orvane:window:dockBackPane", (page) => this.#windows.get(page.id)?.close());
  }

  closeAll(): void {
    for (const window of this.#windows.values()) window.close();
  }

  async #open(origin: CodePage, request: unknown): Promise<boolean> {
    const { data } = popOutRequest.safeParse(request);
    if (!data) return false;
    const parent = this.#windows.get(origin.id) ?? this.#mainWindow;
    try {
      const { x, y } = await parent.bounds();
      const window = await this.#openWindow(data.route, { x: x + OFFSET, y: y + OFFSET, ...SIZE });
      this.#windows.set(window.page.id, window);
      window.closed.then(() => {
        this.#windows.delete(window.page.id);
        origin.send("havrel:event:pane-dock-back", data.dockBack);
        parent.focus();
      });
      return true;
    } catch (error) {
      console.warn("[code] pop-out load failed", error);
      return false;
    }
  }
}
