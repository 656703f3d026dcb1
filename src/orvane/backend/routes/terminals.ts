import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import type { TerminalPty } from "@/lib/records/computer";
import { HttpError, jsonResponse } from "../router/responses";
import { registerDelete, registerPatch, registerPost } from "../router/router";
import { type BotRecord, findSession } from "../runtime/bots/bot-record";
import { loadBot } from "../runtime/bots/load-bots";
import { liveRecordFor } from "../runtime/threads/live-threads";
import { threadComputerState } from "../runtime/turns/computer/computer-state";
import { requestComputer } from "../runtime/turns/computer/request-computer";

const TERMINAL_PROMPT = String.raw`\[\e[1;32m\]orvane@\h\[\e[0m\]:\[\e[1;34m\]\w\[\e[0m\]$ `;

const NEW_TERMINAL = {
  title: "Orvane Zoravar",
  cwd: "/workspace",
  env: {
    PS1: TERMINAL_PROMPT,
    // Set PS1 again before each prompt, because the computer's start-up files may overwrite it.
    PROMPT_COMMAND: `PS1='${TERMINAL_PROMPT}'`,
    TERM: "xterm-256color",
    COLORTERM: "truecolor",
  },
};

const sizeSchema = z.object({
  cols: z.number().min(2).transform(Math.floor),
  rows: z.number().min(1).transform(Math.floor),
});

/** Routes for shells on a thread's computer. Only opening one wakes the computer. */
export function registerTerminalRoutes(): void {
  registerPost("/api/bots/:id/terminal", async ({ params, body }) => {
    const bot = await loadBot(params.id);
    const threadId = terminalTarget(bot, (await body()).threadId);
    const pty = await requestComputer(bot, threadId, async ({ terminals }): Promise<TerminalPty> => {
      const { id, command, cwd } = await terminals.create(NEW_TERMINAL);
      console.info(`[orvane terminal] opened ${id} on ${threadId} (${command} in ${cwd})`);
      return { ptyId: id, wsUrl: await terminals.socketUrl(id), cwd, threadId };
    });
    return jsonResponse(pty);
  });

  registerPatch("/api/bots/:id/terminal/:ptyId", async ({ params, body }) => {
    const bot = await loadBot(params.id);
    const request = await body();
    const size = sizeSchema.safeParse(request.size).data;
    if (!size) throw new HttpError("A size needs cols and rows");
    const terminals = runningTerminals(bot, request.threadId);
    if (!terminals) throw new HttpError("This shell has ended with its computer", 404);
    await terminals.update(params.ptyId, { size });
    return jsonResponse({ ok: true, wsUrl: await terminals.socketUrl(params.ptyId) });
  });

  registerDelete("/api/bots/:id/terminal/:ptyId", async ({ params, url }) => {
    const terminals = runningTerminals(await loadBot(params.id), url.searchParams.get("threadId"));
    await terminals?.remove(params.ptyId).catch(ignored("the shell may have exited already"));
    return jsonResponse({ ok: true });
  });
}

function terminalTarget(bot: BotRecord, wanted: unknown): string {
  const threadId = typeof wanted === "string" && wanted ? wanted : bot.activeThreadId;
  if (threadId && findSession(bot, threadId)) return threadId;
  throw new HttpError("Open a thread first — a terminal runs on that thread's computer", 409);
}

/**
 * Returns the API for the shells on a thread's computer. Undefined if the computer is stopped, because its shells ended
 * with it.
 */
function runningTerminals(bot: BotRecord, wanted: unknown) {
  const threadId = terminalTarget(bot, wanted);
  if (threadComputerState(bot, threadId) === "stopped") return undefined;
  return liveRecordFor(bot, threadId).handle.terminals;
}
