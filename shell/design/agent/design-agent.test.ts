import type { RunEvent } from "@shared/design-agent/turns";
import { expect, test, vi } from "vitest";
import { createCliTurns } from "./cli/cli-turns";
import { createDesignAgent } from "./design-agent";
import type { DesignTurn } from "./design-turn";
import type { DesignEngine } from "./engine/design-engine";

test("one turn at a time works on a design, and is kept until a page has shown its end", async () => {
  const turns: DesignTurn[] = [];
  const prompt = vi.fn(async (_: string, turn: DesignTurn) => void turns.push(turn));
  const agent = createDesignAgent({
    resolveFolder: async (folder) => `/real${folder}`,
    engine: { prompt } as Partial<DesignEngine> as DesignEngine,
    cli: createCliTurns({ findCli: () => undefined }),
  });
  const sendPrompt = (folder = "/shop") => {
    const note = '\n\n(Selected in Orvane Design: text "Title")';
    return agent.prompt({ folder, agent: "one", request: "r", prompt: `Make it red${note}` }, () => {});
  };

  prompt.mockRejectedValueOnce(new Error("No daemon"));
  await expect(sendPrompt()).rejects.toThrow("No daemon");
  const { runId } = await sendPrompt();
  await expect(sendPrompt()).rejects.toThrow("still at work");
  await sendPrompt("/garden");
  const emitted: RunEvent[] = [
    { type: "text", text: "Now it", delta: true },
    { type: "text", text: " is red.", delta: true },
    { type: "done", sessionId: "chat", error: null },
  ];
  for (const event of emitted) turns[0]?.emit(event);
  expect(await agent.lastTurn("/shop")).toMatchObject({
    runId,
    prompt: "Make it red",
    events: [{ type: "text", text: "Now it is red.", runId, request: "r" }, { type: "done" }],
  });
  agent.turnSeen(runId);
  expect(await agent.lastTurn("/shop")).toBeNull();
  expect(await agent.lastTurn("/garden")).toMatchObject({ events: [] });
  await sendPrompt();
});

test("a page that was reloaded while its turn was starting learns that it did not start", async () => {
  let fail = (_: Error) => {};
  const prompt = () =>
    new Promise<void>((_, reject) => {
      fail = reject;
    });
  const emit = vi.fn();
  const agent = createDesignAgent({
    resolveFolder: async () => "/shop",
    engine: { prompt } as Partial<DesignEngine> as DesignEngine,
    cli: createCliTurns({ findCli: () => undefined }),
  });
  const sendPrompt = () => agent.prompt({ folder: "/shop", agent: "one", request: "r", prompt: "Make it red" }, emit);
  const sent = sendPrompt();
  await vi.waitFor(async () => expect(await agent.lastTurn("/shop")).toMatchObject({ events: [] }));
  fail(new Error("No daemon"));
  await expect(sent).rejects.toThrow("No daemon");
  expect(emit.mock.calls).toMatchObject([[{ type: "done", error: "No daemon", request: "r" }]]);

  const next = sendPrompt(); // The failed turn does not block the next one.
  await new Promise((resolve) => setTimeout(resolve));
  fail(new Error("Still no daemon"));
  await expect(next).rejects.toThrow("Still no daemon");
});
