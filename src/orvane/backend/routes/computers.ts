import { COMPUTER_ACTIONS } from "@/lib/records/computer";
import { emitFrame } from "../events/page-events";
import { errorResponse, HttpError, jsonResponse } from "../router/responses";
import { registerGet, registerPost } from "../router/router";
import { botIdOf } from "../runtime/bots/bot-record";
import { ensureBotsLoaded, loadBot } from "../runtime/bots/load-bots";
import { listBots } from "../runtime/bots/registry";
import { isComputerOnline } from "../runtime/this-pc/liveness";
import { SharedRun } from "../runtime/threads/shared-run";
import { refreshComputerStatuses, runningComputers } from "../runtime/turns/computer/computer-state";
import { controlComputer } from "../runtime/turns/computer/control-computer";
import { requestComputer } from "../runtime/turns/computer/request-computer";
import { setComputerStatus } from "../runtime/turns/computer/show-starting";

const UNSUPPORTED_ACTIONS = {
  screenshot: "Screen capture",
  join: "A live desktop viewer",
  remove: "Deleting the computer",
};

/** Shared, because the sidebar requests the list on each change of a bot, which come in bursts when many bots load. */
const statusRefresh = new SharedRun(async () => {
  const billed = listBots().filter((bot) => runningComputers([bot]).length > 0);
  await Promise.all(billed.map(refreshComputerStatuses));
});

/** Routes to list, start and stop the threads' cloud computers. */
export function registerComputerRoutes(): void {
  registerGet("/api/computers/:id/online", async ({ params }) =>
    jsonResponse({ online: await isComputerOnline(params.id) }),
  );

  registerGet("/api/computers/running", async () => {
    await ensureBotsLoaded();
    await statusRefresh.run();
    return jsonResponse({ computers: runningComputers() });
  });

  registerPost("/api/bots/:id/computer/provision", async ({ params, url, body }) => {
    const bot = await loadBot(params.id);
    const threadId = threadIdOf(await body()) || url.searchParams.get("threadId") || bot.activeThreadId;
    if (!threadId) {
      throw new HttpError("Send this bot a message first — its computer is created with the first thread", 409);
    }
    emitFrame({ kind: "computer", botId: botIdOf(bot), threadId, state: "waking" });
    await requestComputer(bot, threadId, (handle) => handle.ensureReady());
    setComputerStatus(bot, threadId, "running");
    return jsonResponse({ ready: true, container: "running", problem: null });
  });

  for (const [action, feature] of Object.entries(UNSUPPORTED_ACTIONS)) {
    registerPost(`/api/bots/:id/computer/${action}`, () =>
      errorResponse(`${feature} isn't part of Orvane Zoravar — everything runs on your Orvane cloud computer.`, 409),
    );
  }

  registerPost("/api/bots/:id/computer/:action", async ({ params, body }) => {
    const bot = await loadBot(params.id);
    const action = COMPUTER_ACTIONS.find((known) => known === params.action);
    if (!action) throw new HttpError("Unknown computer action", 404);
    const threadId = threadIdOf(await body()) || bot.activeThreadId;
    if (!threadId) throw new HttpError("This bot has no thread yet");
    await controlComputer(bot, threadId, action);
    return jsonResponse({ ok: true, computers: runningComputers() });
  });
}

function threadIdOf({ threadId }: Record<string, unknown>): string {
  return typeof threadId === "string" ? threadId : "";
}
