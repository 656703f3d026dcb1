import { ignored } from "@shared/errors/ignored";
import { translate } from "@/lib/language/translate";
import type { LiveThread } from "../../threads/live-threads";
import { syncLiveHistory } from "../history-sync";
import { inferTurnState } from "../infer-turn-state";
import { notifyThread } from "../notify";
import { addRow } from "../publish";
import { abortAgent, markStoppedByUser } from "../stopping";
import { endTurn, isTurnOpen } from "../turn";
import { runawayReason } from "./runaway";

/** Threads whose runaway turn is being stopped. */
const stopping = new WeakSet<LiveThread>();

/** Stops the turn if the bot is looping, before that uses up the user's credits. */
export function checkRunaway(live: LiveThread): void {
  const { messages } = live.conversation;
  if (stopping.has(live) || !isTurnOpen(live) || inferTurnState(messages) === "over") return;
  const reason = runawayReason(messages);
  if (!reason) return;
  console.warn(`[orvane live] ${live.threadId}: ${reason} — stopping the turn`);
  stopping.add(live);
  stopRunawayTurn(live, reason).finally(() => stopping.delete(live));
}

async function stopRunawayTurn(live: LiveThread, reason: string): Promise<void> {
  const { name } = live.bot.project;
  try {
    await abortAgent(live);
  } catch (error) {
    console.error(`[orvane live] ${live.threadId}: the runaway turn would not stop:`, error);
    addRunawayWarning(
      live,
      `The agent is looping (${reason}) and the stop request failed. Press Stop, then start a new thread.`,
    );
    return;
  }
  markStoppedByUser(live.threadId);
  // Sync first: the warning must attach to the aborted message, whose error row it replaces.
  await syncLiveHistory(live).catch(ignored("the turn ends with the known messages"));
  endTurn(live, { ok: false });
  addRunawayWarning(
    live,
    `Stopped: the agent was looping (${reason}). Send a new message to continue; if it loops again, compact this thread (share menu) or start a new one.`,
  );
  const title = translate("notification.stopped", { name });
  notifyThread(live, "turn-failed", title, "It was repeating itself, so Orvane stopped the turn.");
}

function addRunawayWarning(live: LiveThread, text: string): void {
  const at = Date.now();
  addRow(live, { id: `runaway:${at}`, role: "bot", kind: "text", text: `⚠ ${text}`, at, turnTerminal: true });
}
