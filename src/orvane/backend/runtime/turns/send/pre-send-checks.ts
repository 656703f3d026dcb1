import { ignored } from "@shared/errors/ignored";
import { isCursorModel, isSubscriptionModel } from "@/lib/models/model-kinds";
import { readClaudeAuthStatus } from "@/orvane/sdk/runtime/runtime-health";
import { findSession } from "../../bots/bot-record";
import { threadModel } from "../../preferences/thread-preferences";
import type { LiveThread } from "../../threads/live-threads";
import { UnsentMessage } from "./unsent-message";

/** Throws `UnsentMessage` if the message must not be sent. Covers the checks that do not need a running computer. */
export function checkBeforeWake({ bot, threadId }: LiveThread): void {
  if (isCursorModel(threadModel(bot, threadId) ?? "") && isOwnedByAnotherUser({ bot, threadId })) {
    throw new UnsentMessage(
      "cursor",
      "Cursor models run on the Cursor plan of the person who started this thread, so this message wasn't sent. Pick another model for this thread.",
      "a Cursor model in a thread the person did not start",
    );
  }
}

/** Throws `UnsentMessage` if the thread uses a subscription model that cannot run on its computer. */
export async function checkBeforePrompt({ bot, threadId, handle }: LiveThread): Promise<void> {
  if (!isSubscriptionModel(threadModel(bot, threadId) ?? "")) return;
  if (isOwnedByAnotherUser({ bot, threadId })) {
    throw new UnsentMessage(
      "claude",
      "Your Claude subscription runs only in threads you started, so this message wasn't sent. Pick another model for this thread.",
      "not the person's own thread",
    );
  }
  const { runtimeUrl } = await handle.ensureReady();
  const status = await readClaudeAuthStatus(runtimeUrl).catch(ignored("the agent then reports a missing sign-in"));
  if (!status || status.login?.engineReady) return;
  throw new UnsentMessage(
    "claude",
    "Claude isn't signed in for this session, so this message wasn't sent. Sign in to Claude for this session on the web, or pick another model.",
    "Claude is not signed in on this computer",
  );
}

function isOwnedByAnotherUser({ bot, threadId }: Pick<LiveThread, "bot" | "threadId">): boolean {
  return findSession(bot, threadId)?.is_owner === false;
}
