import { jsonResponse } from "../router/responses";
import { emitBotFrame } from "../runtime/bots/bot-events";
import type { BotRecord } from "../runtime/bots/bot-record";
import { serializeBot } from "../runtime/serialize/serialize-bot";

/** Emits a `bot` frame for a changed bot and returns the bot as the response. */
export function changedBotResponse(bot: BotRecord, status = 200, fields: object = {}): Response {
  emitBotFrame(bot);
  return jsonResponse({ bot: serializeBot(bot), ...fields }, status);
}
