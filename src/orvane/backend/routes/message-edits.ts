import { z } from "zod";
import { optionalText } from "../platform/lenient-fields";
import { HttpError, jsonResponse } from "../router/responses";
import { registerPost } from "../router/router";
import { saveBootCache } from "../runtime/bots/boot-cache";
import { requireBot } from "../runtime/bots/registry";
import { editMessage } from "../runtime/turns/send/edit-message";

const newVersion = z.object({ text: z.string().catch(""), threadId: optionalText });

/** The route for a new version of a message. Retry and Regenerate use it too. */
export function registerMessageEditRoute(): void {
  registerPost("/api/bots/:id/messages/:messageId/edit", async ({ params, body }) => {
    const bot = requireBot(params.id);
    const { text, threadId = bot.activeThreadId } = newVersion.parse(await body());
    if (!threadId || !text.trim()) throw new HttpError("Nothing to send");
    await editMessage(bot, threadId, params.messageId, text);
    await saveBootCache();
    return jsonResponse({ ok: true, threadId });
  });
}
