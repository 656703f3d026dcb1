import type { BotRecord } from "../bots/bot-record";
import { listBots } from "../bots/registry";
import { UPLOADS_FOLDER } from "./upload-names";

/** The thread in which the person attached a file, whose computer may still have it. */
export function findUploadOwner(name: string): { readonly bot: BotRecord; readonly threadId: string } | undefined {
  const path = `${UPLOADS_FOLDER}/${name}`;
  for (const bot of listBots()) {
    for (const [threadId, rows] of bot.messages) {
      if (rows.some((row) => row.role === "user" && row.kind === "text" && row.text.includes(path))) {
        return { bot, threadId };
      }
    }
  }
  return undefined;
}
