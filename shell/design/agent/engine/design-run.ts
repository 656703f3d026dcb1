import { setTimeout as sleep } from "node:timers/promises";
import type { DaemonClient } from "@shared/code/daemon-client";
import type {
  PermissionRequest,
  PermissionResponse,
  ProviderEntry,
  TimelineItem,
  TimelineMessage,
} from "@shared/code/daemon-protocol";
import { BUSY_IN_CODE } from "@shared/design-agent/turns";
import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import type { DesignTurn } from "../design-turn";
import { permissionCard, permissionResponse } from "../permissions/permission-card";
import { stepFromToolCall } from "../steps/tool-call-step";
import type { DesignChats } from "./design-chats";
import { modeAfterTurn, pickDesignMode } from "./modes";
import { TimelineReader } from "./timeline-reader";

/** The timeout of one request to the daemon. A turn may take longer. */
const WAIT_MS = 30 * 60_000;
const REQUEST_INTERVAL_MS = 1000;
const DENY_MESSAGE = "Denied by user";
/** Tools that only read the design's boards. */
const CANVAS_TOOL = /^mcp__(?:orvane-design__canvas|orvane__orvane_canvas)_(?:list|view)$/;

interface Options {
  readonly daemon: DaemonClient;
  readonly chats: DesignChats;
  readonly engine: ProviderEntry;
  readonly turn: DesignTurn;
  /** How long a new chat may stay silent before it is started again. */
  readonly stallMs: number;
  readonly onEnd: () => void;
  readonly log: (text: string) => void;
}

/** One turn on an engine of the code application, from the prompt to its "done" event. */
export class DesignRun {
  readonly #options: Options;
  /** The permission requests that the page currently shows. */
  readonly #openRequests = new Map<string, PermissionRequest>();
  readonly #seenRequests = new Set<string>();
  readonly #sentSteps = new Set<string>();
  #agentId: string | undefined;
  #isStopping = false;
  #isOver = false;
  #hasSpoken = false;
  #hasLife = false;
  #wasStopped = false;
  #wake = () => {};

  constructor(options: Options) {
    this.#options = options;
  }

  /** Resolves once the turn has started. If this rejects, no "done" event follows. */
  async start(): Promise<void> {
    const { chats, turn } = this.#options;
    try {
      const kept = turn.sessionId ? await chats.keep(turn.folder, turn.sessionId) : undefined;
      await (kept ? this.#continueChat(kept) : this.#startChat({ canRestart: true }));
    } catch (error) {
      this.#isOver = true;
      throw error;
    }
    this.#cancelIfStopping();
  }

  /** Cancels the turn. Rejects if the engine could not be reached. */
  async stop(): Promise<void> {
    this.#isStopping = true;
    if (this.#agentId) await this.#options.daemon.cancelAgent(this.#agentId);
  }

  /** Sends the user's choice for a permission request. Resolves to false if the request does not offer that choice. */
  async respond(requestId: string, choice: unknown): Promise<boolean> {
    const request = this.#openRequests.get(requestId);
    const response =
      typeof choice === "boolean" ? plainResponse(choice) : request && permissionResponse(request, choice);
    if (!response || !this.#agentId) return false;
    await this.#options.daemon.respondToPermission(this.#agentId, requestId, response);
    this.#requestSettled(requestId);
    return true;
  }

  /** Cancels the turn if `stop` was called before the agent existed. */
  #cancelIfStopping(): void {
    if (this.#isStopping) this.stop().catch((error) => this.#options.log(`[design] stop failed: ${reasonOf(error)}`));
  }

  async #continueChat(agentId: string): Promise<void> {
    const { daemon, chats, engine, turn } = this.#options;
    if ((await daemon.fetchAgent(agentId))?.status === "running") throw new Error(BUSY_IN_CODE);
    if (!turn.auto && !(await chats.leaveUnattended(turn.folder, agentId)))
      throw new Error("The chat could not be taken out of Auto");
    const mode = pickDesignMode(engine, turn.auto);
    if (mode) await chats.setMode(agentId, mode);
    let watch: Watch | undefined;
    try {
      const { entries } = await daemon.fetchAgentTimeline(agentId);
      const mcpServers = await chats.toolServers(turn.folder);
      watch = await this.#watch(agentId, entries.at(-1)?.seq ?? 0);
      this.#agentId = agentId;
      const images = turn.images.length > 0 ? [...turn.images] : undefined;
      await daemon.sendAgentMessage(agentId, turn.prompt, { mcpServers, images });
    } catch (error) {
      watch?.close();
      await this.#leaveAuto(agentId);
      throw error;
    }
    void this.#followToEnd(agentId, watch);
  }

  async #startChat({ canRestart }: { readonly canRestart: boolean }): Promise<void> {
    const { chats, engine, turn, stallMs } = this.#options;
    const agentId = await chats.create(engine, turn);
    this.#agentId = agentId;
    turn.emit({ type: "session", sessionId: agentId });
    void this.#followNewChat(agentId, canRestart ? stallMs : undefined);
  }

  async #followNewChat(agentId: string, stallMs: number | undefined): Promise<void> {
    try {
      const watch = await this.#watch(agentId, 0);
      const timer = stallMs !== undefined && setTimeout(() => this.#restartIfSilent(agentId, watch), stallMs);
      await watch.timeline.catchUp().catch(ignored("the end of the turn reads the entries again"));
      await this.#followToEnd(agentId, watch);
      if (timer) clearTimeout(timer);
    } catch (error) {
      await this.#end(agentId, reasonOf(error));
    }
  }

  async #watch(agentId: string, after: number): Promise<Watch> {
    const { daemon } = this.#options;
    const timeline = new TimelineReader({
      after,
      read: async () => (await daemon.fetchAgentTimeline(agentId)).entries,
      deliver: (item) => watch.isOpen && this.#handleItem(item),
    });
    let unsubscribe = () => {};
    const watch: Watch = {
      isOpen: true,
      timeline,
      close() {
        watch.isOpen = false;
        unsubscribe();
      },
    };
    unsubscribe = await daemon.subscribeAgentTimeline(agentId, (message) => {
      if (watch.isOpen) this.#handleMessage(message, timeline);
    });
    return watch;
  }

  /**
   * Ignores the events that end a turn, because they can be lost or belong to an earlier turn. `#followToEnd` detects
   * the end from the daemon's response and the timeline.
   */
  #handleMessage(message: TimelineMessage, timeline: TimelineReader): void {
    if (message.type === "timeline") timeline.receive(message);
    else if (message.type === "permission_requested") this.#handleRequest(message.request);
    else if (message.type === "permission_resolved") this.#requestSettled(message.requestId);
  }

  #handleItem(item: TimelineItem): void {
    const { emit } = this.#options.turn;
    if (item.type === "user_message") return;
    this.#hasLife = true;
    switch (item.type) {
      case "assistant_message":
        this.#hasSpoken = true;
        emit({ type: "text", text: item.text, delta: true });
        return;
      case "tool_call": {
        const key = `${item.callId}:${item.status}`;
        if (this.#sentSteps.has(key)) return;
        this.#sentSteps.add(key);
        emit({ type: "step", ...stepFromToolCall(item) });
        return;
      }
      case "stopped":
        this.#wasStopped = true;
        return;
      case "error": // Reported when the turn ends.
      case "reasoning":
    }
  }

  #handleRequest(request: PermissionRequest): void {
    const { turn, log } = this.#options;
    if (this.#seenRequests.has(request.id)) return;
    this.#seenRequests.add(request.id);
    this.#hasLife = true;
    const isForUser = request.kind === "question" || request.kind === "plan";
    const isCanvasTool = CANVAS_TOOL.test(request.name);
    if (isCanvasTool || (turn.auto && !isForUser)) {
      const failure = isCanvasTool ? "let a canvas tool run" : "allow a request under Auto";
      this.respond(request.id, true).catch((error) => log(`[design] could not ${failure}: ${reasonOf(error)}`));
      return;
    }
    this.#openRequests.set(request.id, request);
    const card = permissionCard(request);
    const detail = card.kind === "tool" ? card.preview : "";
    turn.emit({ type: "permission", requestId: request.id, title: card.title, detail, card });
  }

  #requestSettled(requestId: string): void {
    this.#wake();
    if (this.#openRequests.delete(requestId)) this.#options.turn.emit({ type: "permission-resolved", requestId });
  }

  async #followToEnd(agentId: string, watch: Watch): Promise<void> {
    const { daemon, turn } = this.#options;
    try {
      let result = await daemon.waitForFinish(agentId, WAIT_MS);
      while (watch.isOpen && (result.status === "permission" || result.status === "timeout")) {
        if (result.status === "permission") await this.#waitForAnswers(agentId, watch);
        result = await daemon.waitForFinish(agentId, WAIT_MS);
      }
      if (!watch.isOpen) return;
      await watch.timeline.catchUp().catch(ignored("`lastMessage` replaces the missing text"));
      watch.close();
      if (!this.#hasSpoken && result.lastMessage) turn.emit({ type: "text", text: result.lastMessage, delta: true });
      await this.#end(agentId, this.#errorOf(result));
    } catch (error) {
      if (!watch.isOpen) return;
      watch.close();
      await this.#end(agentId, reasonOf(error));
    }
  }

  #errorOf({ status, error }: Awaited<ReturnType<DaemonClient["waitForFinish"]>>): string | null {
    if (status === "error") return error || "The agent stopped with an error.";
    return this.#wasStopped ? "Stopped" : null;
  }

  async #waitForAnswers(agentId: string, watch: Watch): Promise<void> {
    while (watch.isOpen) {
      const agent = await this.#options.daemon
        .fetchAgent(agentId)
        .catch(ignored("if the connection is lost, `waitForFinish` reports it", null));
      const requests = agent?.pendingPermissions ?? [];
      if (requests.length === 0) return;
      const answered = new Promise<void>((resolve) => {
        this.#wake = resolve;
      });
      for (const request of requests) this.#handleRequest(request);
      await Promise.race([answered, sleep(REQUEST_INTERVAL_MS)]);
    }
  }

  async #restartIfSilent(agentId: string, watch: Watch): Promise<void> {
    const { daemon, turn } = this.#options;
    if (!watch.isOpen || this.#hasLife || this.#isStopping) return;
    watch.close();
    await daemon.cancelAgent(agentId).catch(ignored("it is replaced either way"));
    void this.#leaveAuto(agentId);
    turn.emit({ type: "step", label: "The engine was slow to start; trying again" });
    try {
      await this.#startChat({ canRestart: false });
      this.#cancelIfStopping();
    } catch (error) {
      await this.#end(agentId, reasonOf(error));
    }
  }

  /**
   * Ends the run. Leaves the unattended mode before emitting "done", because the page may then send a follow-up prompt,
   * which sets the mode that it needs.
   */
  async #end(agentId: string, error: string | null): Promise<void> {
    if (this.#isOver) return;
    this.#isOver = true;
    this.#options.onEnd();
    await this.#leaveAuto(agentId);
    this.#options.turn.emit({ type: "done", sessionId: agentId, error });
  }

  async #leaveAuto(agentId: string): Promise<void> {
    const { chats, engine, turn, log } = this.#options;
    if (!modeAfterTurn(engine, turn.auto) || (await chats.leaveUnattended(turn.folder, agentId))) return;
    log("[design] the chat is still in Auto after its turn; Open in Orvane Code will not hand it over");
  }
}

interface Watch {
  isOpen: boolean;
  readonly timeline: TimelineReader;
  close(): void;
}

function plainResponse(isAllowed: boolean): PermissionResponse {
  return isAllowed ? { behavior: "allow" } : { behavior: "deny", message: DENY_MESSAGE };
}
