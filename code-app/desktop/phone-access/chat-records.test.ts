import type { Agent, TimelineItem, ToolDetail } from "@shared/code/daemon-protocol";
import { expect, test } from "vitest";
import { summaryOf, transcriptOf } from "./chat-records";

const agent: Agent = {
  ...{ id: "a", workspaceId: "w", provider: "p", model: "m", currentModeId: "default", title: "Chat", labels: {} },
  ...{ status: "idle", archivedAt: null, persistence: { provider: "p", sessionId: "a" }, pendingPermissions: [] },
};
const workspace = { id: "w", projectId: "w", folder: "/w", name: "w", hasCustomName: false, allowed: [] };

async function transcript(items: readonly TimelineItem[]) {
  const rows = items.map((item, index) => ({ seq: index + 1, item }));
  const record = await transcriptOf({ agent, workspace, engine: undefined, rows }, async (_chat, text) => text);
  expect(Buffer.byteLength(JSON.stringify(record))).toBeLessThan(150_000);
  return record;
}

test("a transcript that is too long for one file keeps its end, and a single reply its beginning", async () => {
  const reply = (text: string): TimelineItem => ({ type: "assistant_message", text });
  const short = [reply("one"), { type: "reasoning", text: "hm" }, { type: "stopped" }] as const;
  expect(await transcript(short)).toEqual({
    items: [
      { k: "assistant", text: "one" },
      { k: "note", text: "Stopped" },
    ],
  });
  const long = await transcript(Array.from({ length: 40 }, (_, number) => reply(`${number} ${"ö".repeat(5000)}`)));
  expect(long).toMatchObject({ truncated: true });
  expect(long.items).toHaveLength(14);
  expect(long.items.at(-1)).toMatchObject({ text: expect.stringMatching(/^39 ö/) });
  const { items, truncated } = await transcript([reply("early"), reply("ö".repeat(500_000))]);
  expect([items.length, truncated]).toEqual([1, true]);
  expect(items[0]).toMatchObject({ text: expect.stringMatching(/^ö{10000,}\n\n… The rest is on the computer\.$/) });
});

test("a request on the phone shows what is allowed, and says if it is cut", () => {
  const request = { id: "r", name: "shell", kind: "tool", title: "Run a command", input: {} } as const;
  const shown = (detail: ToolDetail) =>
    summaryOf({
      agent: { ...agent, pendingPermissions: [{ ...request, detail }] },
      ...{ workspace, engine: undefined, rows: [] },
    }).pending[0];
  const long = shown({ type: "shell", command: `echo ${"x".repeat(3000)}; rm -r .` });
  expect(long?.summary).toMatch(/^echo x+\n\n… The rest is on the computer\.$/);
  const call = shown({ type: "other", input: { host: "prod", force: true } });
  expect(call?.description).toBe("host: prod\nforce: true");
});
