import { registerGet, registerPost } from "../router/router";
import { ensureBotsLoaded } from "../runtime/bots/load-bots";
import { wakeOptionsOf } from "../runtime/turns/computer/request-computer";
import { openMessageFile } from "../runtime/uploads/message-file";

/** Routes that serve the files and images referenced in messages. */
export function registerMessageFileRoutes(): void {
  registerGet("/api/threads/:threadId/messages/:messageId/file", async ({ params, url, request }) => {
    await ensureBotsLoaded();
    return openMessageFile(
      { ...params, address: url.searchParams.get("path") ?? "" },
      request.signal,
      wakeOptionsOf(url),
    );
  });

  registerPost("/api/threads/:threadId/messages/:messageId/file", async ({ params, body, request }) => {
    await ensureBotsLoaded();
    const { path } = await body();
    return openMessageFile({ ...params, address: typeof path === "string" ? path : "" }, request.signal);
  });
}
