import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { isRecord } from "@shared/values/is-record";
import { tryParseJson } from "@shared/values/try-parse-json";
import { z } from "zod";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { Observable } from "@/lib/observable/observable";
import type { BrowserInputEvent } from "./input-event";
import { type BrowserInputQueue, createBrowserInputQueue } from "./input-queue";

const tabSchema = z.object({
  tabId: z.string(),
  title: z.string().catch(""),
  url: z.string().catch(""),
  active: z.boolean().catch(false),
});
const viewportSchema = z.object({ viewportWidth: z.number().positive(), viewportHeight: z.number().positive() });
const frameSchema = z.object({
  data: z.string(),
  format: z.string().optional(),
  seq: z.number(),
  metadata: z.object({ deviceWidth: z.number(), deviceHeight: z.number() }).optional().catch(undefined),
});
const controlSchema = z.object({
  held: z.boolean().catch(false),
  controlling: z.boolean().catch(false),
  owned: z.boolean().catch(false),
});

export type BrowserTab = z.infer<typeof tabSchema>;

export interface BrowserFrame {
  /** The picture as a data URL. */
  readonly source: string;
  readonly seq: number;
  /** The viewer id that the frame was sent to. */
  readonly viewerId: string;
  /** The size of the remote page when the frame was captured, if the backend has sent it. */
  readonly size?: PageSize;
}

interface PageSize {
  readonly width: number;
  readonly height: number;
}

export interface LiveBrowserState {
  readonly isConnected: boolean;
  readonly frame: BrowserFrame | null;
  /** The size of the remote page, for frames that do not have their own. */
  readonly viewport: PageSize;
  readonly tabs: readonly BrowserTab[];
  readonly address: string;
  /**
   * `held`: someone controls the profile, here or in another window. `controlling`: this view may send input. `owned`:
   * this view has taken control.
   */
  readonly control: z.infer<typeof controlSchema>;
  /** Whether a toolbar action is in progress. */
  readonly isPending: boolean;
  /** A message for the user, or empty. */
  readonly message: string;
}

export type BrowserAction =
  | { readonly type: "take" | "release" | "tab-new" | "back" | "forward" | "reload" | "restart" }
  | { readonly type: "tab-select" | "tab-close"; readonly tabId: string }
  | { readonly type: "navigate"; readonly url: string };

const BROWSER_RECONNECT_DELAYS_MS = [1000, 2000, 4000, 8000, 15_000];
export const BROWSER_RECONNECTING_TEXT = "Connection interrupted. Reconnecting the browser view…";

const BROKEN_FRAME = "A browser frame could not be decoded. Close and reopen the panel to reconnect.";
const CONNECTION_ENDED = "Browser connection ended. Reconnect to continue watching.";
const ACTION_TIMEOUT_MS = 120_000;
const NOBODY = { held: false, controlling: false, owned: false };
const DISCONNECTED = { isConnected: false, frame: null, control: NOBODY };
const OPENING = { ...DISCONNECTED, tabs: [], address: "", isPending: false, message: "" };
const DEFAULT_VIEWPORT: PageSize = { width: 1280, height: 720 };

/** One event stream. Events of a connection that has been replaced are ignored. */
interface Connection {
  readonly source: EventSource;
  /** `viewerId` and the next field are set by the "ready" event. */
  viewerId?: string;
  queue?: BrowserInputQueue;
  /** Why the input queue has stopped; empty while it runs. */
  stopReason: string;
}

/**
 * The live view of one bot's browser: its event stream, reconnections, toolbar actions and input. Call `close` after
 * use.
 */
export class LiveBrowserSession {
  readonly #path: string;
  readonly state = new Observable<LiveBrowserState>({ ...OPENING, viewport: DEFAULT_VIEWPORT });
  #connection: Connection | undefined;
  #isClosed = false;
  #retryTimer: ReturnType<typeof setTimeout> | undefined;
  /** The number of automatic reconnections since the last heartbeat. */
  #retries = 0;
  /** While the user edits the address, events do not overwrite it. */
  #isEditingAddress = false;

  constructor(botId: string) {
    this.#path = `/api/bots/${encodeURIComponent(botId)}/browser`;
    this.#connect();
  }

  close(): void {
    this.#isClosed = true;
    this.#disconnect();
  }

  /** Does nothing after `close`, because changing the profile closes the session before its view calls this. */
  reconnect(): void {
    if (this.#isClosed) return;
    this.#retries = 0;
    this.#connect();
  }

  /** Runs a toolbar action after all earlier input was delivered. Ignored while another action is in progress. */
  async runAction(action: BrowserAction): Promise<void> {
    const connection = this.#connection;
    if (this.state.get().isPending) return;
    if (!connection?.viewerId) return this.showMessage("Open the browser connection first.");
    const isCurrent = () => this.#connection === connection;
    this.state.change({ isPending: true, message: "" });
    try {
      await connection.queue?.drain();
      if (!isCurrent()) return;
      await this.#send(connection, action);
      if (!isCurrent()) return;
      if (connection.stopReason) this.showMessage(connection.stopReason);
      if (action.type === "restart") this.reconnect();
    } catch (error) {
      if (isCurrent()) this.showMessage(reasonOf(error));
    } finally {
      if (isCurrent()) this.state.change({ isPending: false });
    }
  }

  sendInput(event: BrowserInputEvent): void {
    this.#connection?.queue?.enqueue(event);
  }

  /** Confirms that a frame was displayed, so that the backend sends the next one. */
  acknowledgeFrame({ seq, viewerId }: BrowserFrame): void {
    const connection = this.#connection;
    if (connection?.viewerId !== viewerId) return;
    this.#send(connection, { type: "ack", seq }).catch(ignored("the event stream reports a broken connection"));
    if (this.state.get().message === BROKEN_FRAME) this.showMessage("");
  }

  reportBrokenFrame({ viewerId }: BrowserFrame): void {
    if (this.#connection?.viewerId === viewerId) this.showMessage(BROKEN_FRAME);
  }

  showMessage(message: string): void {
    this.state.change({ message });
  }

  editAddress(address: string): void {
    this.state.change({ address });
  }

  setEditingAddress(isEditing: boolean): void {
    this.#isEditingAddress = isEditing;
  }

  #connect(): void {
    this.#disconnect();
    this.#isEditingAddress = false;
    this.state.change(OPENING);
    const source = new EventSource(`${this.#path}/live`);
    const connection: Connection = { source, stopReason: "" };
    this.#connection = connection;
    for (const [name, handle] of Object.entries(this.#handlers(connection))) {
      source.addEventListener(name, (event: MessageEvent<string>) => {
        const data = tryParseJson(event.data);
        if (this.#connection === connection && isRecord(data)) handle(data);
      });
    }
    source.addEventListener("error", (event) => {
      if (this.#connection === connection) this.#handleStreamEnd(event);
    });
  }

  #disconnect(): void {
    clearTimeout(this.#retryTimer);
    this.#connection?.queue?.clear();
    this.#connection?.source.close();
    this.#connection = undefined;
  }

  #handlers(connection: Connection): Readonly<Record<string, (data: Readonly<Record<string, unknown>>) => void>> {
    return {
      ready: ({ viewerId }) => {
        if (typeof viewerId !== "string" || !viewerId) return;
        connection.queue?.clear();
        connection.viewerId = viewerId;
        connection.queue = createBrowserInputQueue(
          (event) => this.#send(connection, event),
          (error) => {
            connection.stopReason = reasonOf(error);
            if (this.#connection === connection) this.showMessage(connection.stopReason);
          },
        );
        this.state.change({ isConnected: true });
      },
      heartbeat: () => {
        this.#retries = 0;
      },
      frame: (data) => {
        const frame = frameSchema.safeParse(data).data;
        const { viewerId } = connection;
        if (!frame || !viewerId) return;
        const type = frame.format === "png" ? "image/png" : "image/jpeg";
        const { deviceWidth: width, deviceHeight: height } = frame.metadata ?? {};
        const size = width && height ? { width, height } : undefined;
        const source = `data:${type};base64,${frame.data}`;
        this.state.change({ frame: { source, seq: frame.seq, viewerId, size } });
      },
      tabs: (data) => {
        const tabs = z.array(tabSchema).safeParse(data.tabs).data;
        if (!tabs) return;
        this.state.change({ tabs });
        this.#showAddress(tabs.find(({ active }) => active)?.url);
      },
      url: ({ url }) => this.#showAddress(url),
      status: (data) => {
        const { viewportWidth: width, viewportHeight: height } = viewportSchema.safeParse(data).data ?? {};
        if (width && height) this.state.change({ viewport: { width, height } });
      },
      control: (data) => {
        const control = controlSchema.parse(data);
        const isElsewhere = control.held && !control.controlling;
        this.state.change({ control, ...(isElsewhere && { frame: null, tabs: [], address: "" }) });
      },
    };
  }

  #showAddress(url: unknown): void {
    if (typeof url !== "string" || this.#isEditingAddress) return;
    this.state.change({ address: url === "about:blank" ? "" : url });
  }

  /** Handles the end of the stream: the connection was lost, or the backend has sent an "error" event of its own. */
  #handleStreamEnd(event: Event): void {
    this.#disconnect();
    const isFromServer = event instanceof MessageEvent;
    const data = isFromServer ? tryParseJson(event.data) : undefined;
    const { message, retryable } = isRecord(data) ? data : {};
    const delay = BROWSER_RECONNECT_DELAYS_MS[this.#retries];
    const willRetry = (!isFromServer || retryable === true) && delay !== undefined;
    if (willRetry) {
      this.#retries++;
      this.#retryTimer = setTimeout(() => this.#connect(), delay);
    }
    const reason = typeof message === "string" && message ? message : CONNECTION_ENDED;
    this.state.change({ ...DISCONNECTED, isPending: false, message: willRetry ? BROWSER_RECONNECTING_TEXT : reason });
  }

  #send(
    { viewerId }: Connection,
    action: BrowserAction | BrowserInputEvent | { readonly type: "ack"; readonly seq: number },
  ): Promise<unknown> {
    const request = { method: "POST", json: { ...action, viewerId }, timeoutMs: ACTION_TIMEOUT_MS };
    return fetchLocalApi(`${this.#path}/action`, request);
  }
}
