import { jsonResponse } from "../router/responses";
import { registerGet } from "../router/router";
import { findSession } from "../runtime/bots/bot-record";
import { loadBot } from "../runtime/bots/load-bots";

export function registerComputerStatusRoute(): void {
  registerGet("/api/bots/:id/computer", async ({ params, url }) => {
    const bot = await loadBot(params.id);
    const threadId = url.searchParams.get("threadId") || bot.activeThreadId;
    const session = threadId ? findSession(bot, threadId) : undefined;
    const isRunning = session?.status === "running";
    return jsonResponse({
      configured: true,
      surface: "cloud",
      box: { state: isRunning ? "running" : session ? "stopped" : "missing" },
      teamComputer: null,
      problem: null,
      ready: isRunning,
      managed: true,
      imageMatches: true,
      container: isRunning ? "running" : "stopped",
    });
  });
}
