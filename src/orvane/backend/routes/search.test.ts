import { expect, test, vi } from "vitest";
import type { ChatMessage } from "@/lib/records/message";
import { dispatchLocalRoute } from "../router/router";
import { createBotRecord } from "../runtime/bots/bot-record";
import { setBots } from "../runtime/bots/registry";
import { registerSearchRoute } from "./search";

vi.mock("../runtime/bots/load-bots", () => ({ ensureBotsLoaded: async () => {} }));
registerSearchRoute();

test("a search in a thread finds everything, and without tool calls a message behind any number of them", async () => {
  const bot = createBotRecord({ project_id: "b", name: "Bea" });
  const calls = Array.from({ length: 300 }, (_, at): ChatMessage => {
    return { id: `call ${at}`, role: "bot", kind: "activity", at, tool: { name: "bash", summary: "brew tea" } };
  });
  bot.messages.set("t", [...calls, { id: "reply", role: "bot", kind: "text", at: 300, text: "Your tea" }]);
  setBots([bot]);
  const search = async (query: string) => {
    const request = new Request(`http://localhost/api/search?q=tea${query}`);
    const { hits } = await ((await dispatchLocalRoute(request)) ?? expect.fail()).json();
    return hits;
  };
  expect(await search("&limit=100&tools=0")).toMatchObject([{ messageId: "reply" }]);
  expect(await search("&limit=100")).toHaveLength(100);
  expect(await search("&threadId=t")).toHaveLength(301);
});
