import type { Configuration } from "@/lib/records/config";
import { emitFrame } from "@/orvane/backend/events/page-events";
import { HttpError, jsonResponse } from "@/orvane/backend/router/responses";
import { registerGet, registerPatch, registerPost } from "@/orvane/backend/router/router";
import type { ScriptedState } from "../server/scripted-state";
import { DrawnScreen } from "./drawn-screen";

interface Viewer {
  readonly id: string;
  readonly stream: ReadableStreamDefaultController<Uint8Array>;
  /** Whether a sent frame has not been acknowledged yet. */
  isAwaited: boolean;
}

interface Tab {
  readonly tabId: string;
  readonly title: string;
  readonly url: string;
  readonly active: boolean;
}

type Input = Readonly<Record<string, unknown>>;

const REDRAW_MS = 1000;
const HEARTBEAT_MS = 5000;

/** Simulates a browser engine: a browser with tabs, whose page marks every received click and key press. */
export class LiveBrowserServer {
  /** All input events, oldest first. */
  readonly inputs: Input[] = [];
  /** The ids of acknowledged frames. */
  readonly acknowledged: unknown[] = [];
  /** Whether new streams are rejected. */
  isDown = false;
  readonly #page = new DrawnScreen("Sample page", 1280, 720);
  readonly #viewers = new Map<string, Viewer>();
  #tabs: readonly Tab[] = [{ tabId: "1", title: "Sample page", url: "https://sample.example/", active: true }];
  /** The id of the viewer that has control, or "elsewhere" for a user of another device. */
  #holder: string | undefined;
  #sequence = 0;
  #isBroken = false;

  constructor(state: ScriptedState) {
    state.config = {
      ...state.config,
      features: { ...state.config.features, browser: true },
      browserEngine: { kind: "engine" },
      browserProfiles: [{ id: `profile-${"a".repeat(32)}`, name: "Accounting" }],
    };
    registerGet("/api/auth/session", () =>
      jsonResponse({ kind: "session", id: "mara", label: "mara@example.com", scopes: ["admin"], expiresAt: 0 }),
    );
    registerPatch("/api/config", async ({ body }) => jsonResponse(saveProfiles(state, await body())));
    registerGet("/api/bots/:id/browser/live", () => this.#openStream());
    registerPost("/api/bots/:id/browser/action", async ({ body }) => {
      this.#handleInput(await body());
      return jsonResponse({ ok: true });
    });
    setInterval(() => this.redraw(), REDRAW_MS);
    setInterval(() => this.#broadcast("heartbeat", {}), HEARTBEAT_MS);
  }

  get viewerCount(): number {
    return this.#viewers.size;
  }

  /**
   * Sends the current image to each viewer that has acknowledged the last one. While a viewer has control, only that
   * one gets images.
   */
  redraw(): void {
    if (this.#isBroken) return;
    for (const viewer of this.#viewers.values()) {
      if (viewer.isAwaited || (this.#holder !== undefined && this.#holder !== viewer.id)) continue;
      viewer.isAwaited = true;
      const [, data] = this.#page.dataUrl().split(",");
      const metadata = { deviceWidth: this.#page.width, deviceHeight: this.#page.height };
      sendEvent(viewer, "frame", { data, format: "jpeg", seq: ++this.#sequence, metadata });
    }
  }

  /** Closes all streams, as when the connection is lost. */
  closeStreams(): void {
    for (const { stream } of this.#viewers.values()) stream.close();
    this.#viewers.clear();
    this.#holder = undefined;
  }

  /** Sends an invalid frame. While this is on, no other frames are sent. */
  breakFrames(isBroken: boolean): void {
    this.#isBroken = isBroken;
    if (isBroken) {
      this.#broadcast("frame", { data: "AAAA", format: "png", seq: ++this.#sequence });
      return;
    }
    // The invalid frame may have replaced one that was not displayed yet, so send a new one.
    for (const viewer of this.#viewers.values()) viewer.isAwaited = false;
    this.redraw();
  }

  holdElsewhere(): void {
    this.#holder = "elsewhere";
    this.#reportControl();
  }

  #openStream(): Response {
    if (this.isDown) throw new HttpError("The browser engine is down", 503);
    const id = crypto.randomUUID();
    const body = new ReadableStream<Uint8Array>({
      start: (stream) => {
        const viewer: Viewer = { id, stream, isAwaited: false };
        this.#viewers.set(id, viewer);
        sendEvent(viewer, "ready", { viewerId: id });
        sendEvent(viewer, "status", { viewportWidth: this.#page.width, viewportHeight: this.#page.height });
        this.#reportControl();
        this.#reportTabs();
        this.redraw();
      },
      cancel: () => {
        this.#viewers.delete(id);
        if (this.#holder === id) this.#holder = undefined;
      },
    });
    return new Response(body, { headers: { "content-type": "text/event-stream" } });
  }

  #handleInput(action: Input): void {
    const { type, viewerId, tabId } = action;
    const viewer = this.#viewers.get(String(viewerId));
    if (!viewer) throw new HttpError("This browser view is not connected", 409);
    if (type === "ack") {
      viewer.isAwaited = false;
      this.acknowledged.push(action.seq);
      return;
    }
    if (type === "take") this.#holder ??= viewer.id;
    else if (this.#holder !== viewer.id) throw new HttpError("Take control of the browser first", 409);
    if (type === "release") this.#holder = undefined;
    if (type === "tab-new")
      this.#selectTab({ tabId: crypto.randomUUID(), title: "", url: "about:blank", active: true });
    if (type === "tab-select") this.#selectTab(this.#tabs.find((tab) => tab.tabId === tabId));
    if (type === "tab-close") {
      this.#tabs = this.#tabs.filter((tab) => tab.tabId !== tabId);
      this.#selectTab(this.#tabs.at(-1));
    }
    if (type === "navigate") {
      const url = String(action.url);
      this.#tabs = this.#tabs.map((tab) => (tab.active ? { ...tab, url, title: new URL(url).hostname } : tab));
      this.#page.title = url;
    }
    if (type === "input_mouse" || type === "input_keyboard") this.#handleInputEvent(action);
    this.#reportControl();
    this.#reportTabs();
    this.redraw();
  }

  #handleInputEvent(event: Input): void {
    const { viewerId: _, ...input } = event;
    this.inputs.push(input);
    const { eventType, x, y, text } = input;
    if (eventType === "mousePressed") this.#page.addMark(Number(x), Number(y), String(input.button));
    if (typeof text === "string") this.#page.appendText(text);
  }

  #selectTab(chosen: Tab | undefined): void {
    const tabs = this.#tabs.filter((tab) => tab !== chosen);
    const index = chosen ? this.#tabs.indexOf(chosen) : -1;
    if (chosen) tabs.splice(index < 0 ? tabs.length : index, 0, chosen);
    this.#tabs = tabs.map((tab) => ({ ...tab, active: tab === chosen }));
    this.#page.title = chosen?.title || chosen?.url || "No tab";
  }

  #reportTabs(): void {
    this.#broadcast("tabs", { tabs: this.#tabs });
  }

  #reportControl(): void {
    const held = this.#holder !== undefined;
    for (const viewer of this.#viewers.values()) {
      const owned = this.#holder === viewer.id;
      sendEvent(viewer, "control", { held, controlling: owned, owned });
    }
  }

  #broadcast(name: string, data: object): void {
    for (const viewer of this.#viewers.values()) sendEvent(viewer, name, data);
  }
}

function sendEvent({ stream }: Viewer, name: string, data: object): void {
  stream.enqueue(new TextEncoder().encode(`event: ${name}\ndata: ${JSON.stringify(data)}\n\n`));
}

/** Saves the browser profiles. Rejects the request if the edited list was outdated. */
function saveProfiles(state: ScriptedState, changes: Input): Configuration {
  const { browserProfiles, expectedBrowserProfiles } = changes;
  if (JSON.stringify(expectedBrowserProfiles) !== JSON.stringify(state.config.browserProfiles)) {
    throw new HttpError("The browser profiles were changed in another window.", 409);
  }
  state.config = { ...state.config, browserProfiles: browserProfiles as Configuration["browserProfiles"] };
  const ids = new Set(state.config.browserProfiles.map(({ id }) => id));
  for (const bot of state.bots) {
    if (!bot.browserProfile || bot.browserProfile === "guest" || ids.has(bot.browserProfile)) continue;
    const changed = { ...bot, browserProfile: null };
    state.bots = state.bots.map((other) => (other === bot ? changed : other));
    emitFrame({ kind: "bot", bot: changed });
  }
  return state.config;
}
