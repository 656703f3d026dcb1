import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { type CallTurn, formatCallTranscript } from "@shared/voice/call-transcript";
import { setLiveCallNotice } from "@/lib/calls/live-call-notice";
import { botDraftId, type OutboxItem } from "@/lib/drafts/draft";
import { addToOutbox, removeOutboxItem } from "@/lib/drafts/outbox";
import { translate } from "@/lib/language/translate";
import { currentLayoutClass } from "@/lib/layout/layout-class";
import { createResponseOrder } from "@/lib/loading/response-order";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { Observable } from "@/lib/observable/observable";
import { haptic } from "@/lib/phone/haptic";
import { activeBranch } from "@/lib/threads/active-branch";
import { sendToBot, type useStore } from "@/store";
import { type PlayerLink, requestVoicePlayer, startBotCall } from "./bot-call";
import { type CallEngine, type CallLevels, finalTurns, INITIAL_CALL_STATE, type LiveCallState } from "./call-engine";
import { threadCallInstructions } from "./call-instructions";
import { createInstructionThrottle, type InstructionThrottle } from "./instruction-throttle";
import { allowCallImages } from "./transcript/call-images";

/**
 * "connect": the bot's voice channel has no key yet. "retry": the platform did not answer. "failed": the call could not
 * start.
 */
type CallPhase = "checking" | "connect" | "retry" | "starting" | "failed" | "live" | "ending";

export interface LiveCallView {
  readonly phase: CallPhase;
  /** The web page on which the voice channel can be connected instead. */
  readonly connectUrl: string | null;
  readonly call: LiveCallState;
  readonly error: string | null;
  readonly isMuted: boolean;
  /** Whether the call runs without the player's tools. */
  readonly hasFallenBack: boolean;
  /** In milliseconds since the epoch. */
  readonly startedAt: number;
}

export interface LiveCallOptions {
  readonly store: ReturnType<typeof useStore>;
  readonly botId: string;
  /**
   * The thread that the call belongs to, even if the user opens another one meanwhile. If it is empty, the call creates
   * a thread.
   */
  readonly threadId: string;
  readonly onLevels: (levels: CallLevels) => void;
  readonly onClose: () => void;
}

export interface LiveCall {
  /** The level of the bot's voice, from 0 to 1. Not part of the view, since it changes twenty times a second. */
  readonly voice: { readonly current: number };
  readonly view: Observable<LiveCallView>;
  /** Starts the call if the bot's voice channel has a key. */
  startIfChannelReady(): void;
  start(): void;
  toggleMuted(): void;
  startTalking(): void;
  stopTalking(): void;
  interrupt(): void;
  /** Hangs up and sends the transcript to the thread. */
  end(): void;
}

interface VoiceChannels {
  readonly channels: readonly {
    readonly id: string;
    readonly installed: boolean;
    readonly connectUrl?: string;
    /** The reason why the channel's installation could not be read. */
    readonly unavailableReason?: string | null;
  }[];
}

/** Can be more than one, because a replaced call is still ending when the next one starts. */
let runningCalls = 0;

/**
 * Controls one call from start to end. It lives outside React, because a call must still be ended properly after its
 * screen has unmounted.
 */
export function createLiveCall({ store, botId, onLevels, onClose, ...options }: LiveCallOptions): LiveCall {
  let { threadId } = options;
  const voice = { current: 0 };
  const view = new Observable<LiveCallView>({
    phase: "checking",
    connectUrl: null,
    call: INITIAL_CALL_STATE,
    error: null,
    isMuted: false,
    hasFallenBack: false,
    startedAt: 0,
  });
  let engine: CallEngine | undefined;
  let throttle: InstructionThrottle | undefined;
  let stopFollowing = () => {};
  let stored: OutboxItem | undefined;
  const checks = createResponseOrder();
  let isHeld = false;
  let isOver = false;

  const currentBot = () => store.state().bots.find(({ id }) => id === botId);

  function buildInstructions(): string {
    const { name = "", title = "", soul = "", threadId: shownThreadId, ...thread } = currentBot() ?? {};
    const messages = shownThreadId === threadId ? activeBranch(thread) : [];
    return threadCallInstructions({ botName: name, title, soul, messages });
  }

  async function startIfChannelReady(): Promise<void> {
    const isLatest = checks.beginRequest();
    view.change({ phase: "checking", error: null });
    try {
      threadId ||= await store.ensureThread(botId);
      if (!isLatest()) return;
      const playerLink = requestVoicePlayer(botId, threadId);
      const { channels } = await fetchLocalApi<VoiceChannels>(`/api/bots/${encodeURIComponent(botId)}/channels`);
      if (!isLatest()) return;
      const channel = channels.find(({ id }) => id === "sonvik");
      if (channel?.unavailableReason) throw new Error(channel.unavailableReason);
      view.change({ connectUrl: channel?.connectUrl ?? null });
      if (channel?.installed) startEngine(playerLink);
      else view.change({ phase: "connect" });
    } catch (error) {
      if (isLatest()) view.change({ phase: "retry", error: reasonOf(error) });
    }
  }

  function startEngine(playerLink?: Promise<PlayerLink | null>): void {
    if (isOver) return; // the user left while the key was being saved
    const initial = buildInstructions();
    runningCalls++;
    setLiveCallNotice(true);
    view.change({ phase: "starting", error: null, startedAt: Date.now() });
    const current = startBotCall({
      botId,
      threadId,
      instructions: initial,
      playerLink,
      onState(call) {
        const before = view.get().call;
        view.change({ call });
        const isNextTurn = call.turns.length !== before.turns.length || call.agentTalking !== before.agentTalking;
        if (isNextTurn) storeTranscript();
      },
      onLevels(levels) {
        voice.current = levels.output;
        onLevels(levels);
      },
      onFallback: () => view.change({ hasFallenBack: true }),
    });
    engine = current;
    addEventListener("pagehide", storeTranscript);
    current.started.then(
      () => {
        if (engine !== current) return;
        haptic("success");
        view.change({ phase: "live" });
        throttle = createInstructionThrottle(initial, buildInstructions, current.updateInstructions);
        followThread(throttle);
      },
      (error) => {
        if (engine === current) view.change({ phase: "failed", error: startError(error) });
      },
    );
  }

  function followThread(updated: InstructionThrottle): void {
    let last = currentBot();
    stopFollowing = store.subscribe(() => {
      const now = currentBot();
      if (now === last) return;
      last = now;
      updated.scheduleUpdate();
    });
  }

  async function endCall(): Promise<void> {
    const current = engine;
    engine = undefined;
    isOver = true;
    checks.supersedeRequests();
    if (!current) {
      if (view.get().phase !== "ending") onClose();
      return;
    }
    view.change({ phase: "ending" });
    throttle?.dispose();
    stopFollowing();
    if (isHeld) current.setTalking(false).catch(ignored("the call ends anyway"));
    const turns = await current.end();
    removeEventListener("pagehide", storeTranscript);
    if (--runningCalls === 0) setLiveCallNotice(false);
    sendTranscript(turns);
    onClose();
  }

  function transcriptMessage(turns: readonly CallTurn[]) {
    allowCallImages(turns.flatMap(({ tool }) => tool?.images ?? []));
    const agentName = currentBot()?.name ?? "";
    const requestText = formatCallTranscript({
      agentName,
      turns,
      startedAt: view.get().startedAt,
      endedAt: Date.now(),
    });
    const [text = ""] = requestText.split("\n", 1);
    return { threadId, text, requestText };
  }

  function sendTranscript(turns: readonly CallTurn[]): void {
    if (turns.length > 0) sendToBot(store.dispatch, botId, transcriptMessage(turns));
    removeStoredTranscript();
  }

  /**
   * Stores what has been said so far. If the page or the computer ends during the call, it appears above the composer
   * as an unsent message.
   */
  function storeTranscript(): void {
    const turns = finalTurns(view.get().call);
    if (turns.length === 0) return;
    removeStoredTranscript();
    stored = addToOutbox(botDraftId(botId, threadId), transcriptMessage(turns));
  }

  function removeStoredTranscript(): void {
    if (stored) removeOutboxItem(botDraftId(botId, threadId), stored.sendId);
    stored = undefined;
  }

  async function toggleMuted(): Promise<void> {
    const current = engine;
    if (!current) return;
    const isMuted = !view.get().isMuted;
    view.change({ isMuted });
    try {
      await current.setMuted(isMuted);
      if (view.get().error === translate("faceToFace.muteFailed")) view.change({ error: null });
    } catch {
      if (engine === current) view.change({ isMuted: !isMuted, error: translate("faceToFace.muteFailed") });
    }
  }

  function setTalkButtonHeld(down: boolean): void {
    if (isHeld === down) return;
    isHeld = down;
    const current = engine;
    current?.setTalking(down).catch(() => {
      if (engine === current) view.change({ error: translate("faceToFace.talkFailed") });
    });
  }

  return {
    voice,
    view,
    startIfChannelReady: () => void startIfChannelReady(),
    start: () => startEngine(),
    toggleMuted: () => void toggleMuted(),
    startTalking: () => setTalkButtonHeld(true),
    stopTalking: () => setTalkButtonHeld(false),
    interrupt() {
      if (view.get().call.agentTalking) engine?.interrupt();
    },
    end: () => void endCall(),
  };
}

function startError(error: unknown): string {
  const name = error instanceof Error ? error.name : "";
  if (name !== "NotAllowedError" && name !== "NotFoundError") return reasonOf(error);
  return translate(currentLayoutClass() === "phone" ? "faceToFace.micBlockedPhone" : "faceToFace.micBlocked");
}
