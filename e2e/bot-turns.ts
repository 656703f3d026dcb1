import type { Page } from "playwright-core";
import type { Bot } from "../src/lib/records/bot";
import type { RunningApp } from "./app";
import { callApi, setUpBot } from "./conversation";

/** Like `setUpBot`, for a bot that may write files and run commands without permission. */
export async function setUpTrustedBot(app: RunningApp, page: Page, name: string): Promise<Bot> {
  const bot = await setUpBot(app, page, name);
  await callApi(page, "PATCH", `/api/bots/${bot.id}`, { approvalRules: { edit: "allow", run: "allow" } });
  return bot;
}

/** Sends a message through the in-page backend. Resolves to the duration of its turn in milliseconds. */
export function runTurn(page: Page, { id, threadId }: Pick<Bot, "id" | "threadId">, text: string): Promise<number> {
  return page.evaluate(
    async ({ id, threadId, text }) => {
      const events = new EventSource("/api/events");
      const completed = new Promise<void>((resolve) => {
        events.onmessage = ({ data }) => data.includes('"turn.completed"') && data.includes(threadId) && resolve();
      });
      const start = performance.now();
      const sent = await fetch(`/api/bots/${id}/messages`, {
        method: "POST",
        body: JSON.stringify({ threadId, text }),
      });
      if (!sent.ok) throw new Error(await sent.text());
      await completed;
      events.close();
      return performance.now() - start;
    },
    { id, threadId, text },
  );
}
