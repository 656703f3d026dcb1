import { ignored } from "@shared/errors/ignored";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { CallEngine, CallEngineOptions } from "./call-engine";
import { type LiveAnswer, startDirectCall } from "./direct/direct-engine";
import { notePlayerResult, playerUnavailable } from "./player/player-availability";
import { SonvikPlayerUnavailableError, startPlayerCall } from "./player/player-engine";

const PLAYER_TIMEOUT_MS = 35_000;
const SESSION_TIMEOUT_MS = 50_000;

export interface PlayerLink {
  readonly url: string;
}

export interface BotCallOptions extends CallEngineOptions {
  readonly botId: string;
  readonly threadId: string;
  readonly instructions: string;
  /**
   * The player's address, if the caller has already requested it. Null means that there is no player, so the call uses
   * the direct engine.
   */
  readonly playerLink?: Promise<PlayerLink | null> | undefined;
  /** Called when the player is unavailable, which also means that the call has no tools. */
  readonly onFallback: () => void;
}

function voicePath(botId: string): string {
  return `/api/bots/${encodeURIComponent(botId)}/voice`;
}

/** Requests the address of a player for one call. Resolves with null if there is none, or if it would not load here. */
export async function requestVoicePlayer(botId: string, threadId: string): Promise<PlayerLink | null> {
  if (playerUnavailable()) return null;
  return fetchPlayer(botId, threadId).catch(ignored("the call then uses a direct connection", null));
}

function fetchPlayer(botId: string, threadId: string): Promise<PlayerLink | null> {
  return fetchLocalApi(`${voicePath(botId)}/player`, {
    method: "POST",
    json: { threadId },
    timeoutMs: PLAYER_TIMEOUT_MS,
  });
}

/** Calls a bot through the voice service's web player or, if that does not load, over a direct connection. */
export function startBotCall({ onFallback, playerLink, ...options }: BotCallOptions): CallEngine {
  const { botId, threadId } = options;
  let engine: CallEngine | undefined;
  let isEnded = false;

  async function startCall(): Promise<void> {
    const link = playerUnavailable() ? null : await (playerLink ?? fetchPlayer(botId, threadId));
    if (isEnded) return;
    if (link) {
      engine = startPlayerCall({ ...options, url: link.url });
      try {
        await engine.started;
        notePlayerResult("loaded");
        return;
      } catch (error) {
        if (!(error instanceof SonvikPlayerUnavailableError)) throw error;
        notePlayerResult("failed");
        if (isEnded) return;
      }
    }
    onFallback();
    engine = startDirectBotCall(options);
    await engine.started;
  }

  return {
    started: startCall(),
    async setMuted(muted) {
      if (!engine) throw new Error("The call is still connecting.");
      await engine.setMuted(muted);
    },
    setTalking: async (down) => engine?.setTalking(down),
    updateInstructions: async (text) => engine?.updateInstructions(text),
    interrupt: () => engine?.interrupt(),
    async end() {
      isEnded = true;
      return (await engine?.end()) ?? [];
    },
  };
}

function startDirectBotCall(options: Omit<BotCallOptions, "onFallback" | "playerLink">): CallEngine {
  const { botId, threadId, instructions, ...engineOptions } = options;
  const path = `${voicePath(botId)}/live`;
  return startDirectCall({
    ...engineOptions,
    answer: (sdp) =>
      fetchLocalApi<LiveAnswer>(path, {
        method: "POST",
        json: { threadId, sdp, instructions },
        timeoutMs: SESSION_TIMEOUT_MS,
      }),
    saveTurns: (sessionId, turns) =>
      fetchLocalApi(`${path}/${encodeURIComponent(sessionId)}/turns`, { method: "POST", json: { turns } }),
  });
}
