import type { TextMessage } from "@/lib/records/message";
import { emitFrame } from "@/orvane/backend/events/page-events";
import { jsonResponse } from "@/orvane/backend/router/responses";
import { registerPost } from "@/orvane/backend/router/router";
import { useAppStore } from "@/store";
import { VoiceCallMount } from "@/voice";
import {
  REPLIES,
  REPLY_MS,
  replyOf,
  VoiceControls as ServerControls,
  scriptVoice,
  useScriptedCall,
} from "../hands-free/scripted-call";
import type { ScriptedState } from "../server/scripted-state";

export { ServerControls };

/** A hands-free call with a bot. The app has no control that starts one. */
export function Screen() {
  const bot = useAppStore(({ bots }) => bots[0]);
  useScriptedCall(bot?.id);
  return <main className="relative flex-1">{bot && <VoiceCallMount bot={bot} />}</main>;
}

export function setUpServer(state: ScriptedState): void {
  scriptVoice();
  registerPost("/api/bots/:id/messages", async ({ params, body }) => {
    const bot = state.bots.find(({ id }) => id === params.id);
    if (!bot) return jsonResponse({ error: "No such bot" }, 404);
    const { text: said, sendId } = await body();
    const sent: TextMessage = {
      id: crypto.randomUUID(),
      role: "user",
      kind: "text",
      text: String(said),
      sendId: String(sendId),
      at: Date.now(),
      parentId: bot.activeLeafId,
    };
    const [text = ""] = REPLIES;
    const reply = replyOf(bot, text, sent.id);
    const answered = { ...bot, messages: [...bot.messages, sent, reply], activeLeafId: reply.id };
    state.bots = state.bots.map((other) => (other === bot ? answered : other));
    setTimeout(() => emitFrame({ kind: "bot", bot: answered }), REPLY_MS);
    return jsonResponse({ ok: true });
  });
}
