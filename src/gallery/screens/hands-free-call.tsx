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

/** A hands-free call with a bot, which no control of the app starts. */
export function Screen() {
  const bot = useAppStore(({ bots }) => bots[0]);
  useScriptedCall(bot?.id);
  return <main className="relative flex-1">{bot && <VoiceCallMount bot={bot} />}</main>;
}

export function setUpServer(state: ScriptedState): void {
  scriptVoice();
  registerPost("/api/bots/:id/messages", ({ params }) => {
    const bot = state.bots.find(({ id }) => id === params.id);
    if (!bot) return jsonResponse({ error: "No such bot" }, 404);
    const [text = ""] = REPLIES;
    const reply = replyOf(bot, text, bot.activeLeafId);
    const answered = { ...bot, messages: [...bot.messages, reply], activeLeafId: reply.id };
    state.bots = state.bots.map((other) => (other === bot ? answered : other));
    setTimeout(() => emitFrame({ kind: "bot", bot: answered }), REPLY_MS);
    return jsonResponse({ ok: true });
  });
}
