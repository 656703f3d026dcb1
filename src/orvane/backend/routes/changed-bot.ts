import { jsonResponse } from "../router/responses";
import { emitBotFrame } from "../runtime/bots/announce";
import type { BotRecord } from "../runtime/bots/bot-record";
import { serializeBot } from "../runtime/serialize/serialize-bot";

/** Tells the interface of a bot that has changed, and answers it. */
export function answerChangedBot(bot: BotRecord, status = 200, fields: object = {}): Response {
  emitBotFrame(bot);
  return jsonResponse({ bot: serializeBot(bot), ...fields }, status);
}
