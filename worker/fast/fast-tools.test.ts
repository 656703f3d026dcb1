import { once } from "node:events";
import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";
import { afterEach, beforeEach, expect, onTestFinished, test } from "vitest";
import type { ThreadBrowsers } from "../browser/thread-browsers";
import { type TestedTools, testTools } from "../tools/context-for-tests";
import type { Tool } from "../tools/tool";
import { createFastTools } from "./fast-tools";

let tools: TestedTools;
let router: Server;
/** Makes the fake router respond. */
let decide: () => void;
let pressed: unknown[];

beforeEach(async () => {
  tools = testTools();
  pressed = [];
  const decided = new Promise<void>((resolve) => {
    decide = resolve;
  });
  router = createServer(async (_request, response) => {
    await decided;
    const answers = pressed.length > 0 ? { reached: { noul: 1 } } : { reached: { noul: 0 }, 7: { noul: 0.9 } };
    response.end(JSON.stringify({ answers }));
  }).listen(0, "127.0.0.1");
  await once(router, "listening");
  const tool = (run: Tool["run"]): Tool => ({ label: () => "", run });
  const desktop = {
    get_accessibility_tree: tool(async () => ({
      title: "Notes",
      controls: [
        { id: 7, role: "Button", name: pressed.length > 0 ? "Undo" : "New note", value: "", enabled: true },
        { id: 8, role: "Text", name: "Welcome", value: "", enabled: true },
      ],
    })),
    click_element: tool(async ({ id }) => ({ id: pressed.push(id) })),
  };
  tools.use(createFastTools(tools.context, {} as ThreadBrowsers, { waitMs: 50 }), { tools: desktop });
  const apiUrl = `http://127.0.0.1:${(router.address() as AddressInfo).port}`;
  tools.context.settings = { ...tools.context.settings, fast: { key: "sk-or-test", enabled: true, apiUrl } };
});
afterEach(async () => {
  decide();
  await tools.stop();
  router.close();
});

const job = { goal: "Make a new note", title: "Notes" };

test("a job in an app goes on between calls, and a thread has one at a time", async () => {
  const first = await tools.call("zoravar_do", job);
  expect(first).toMatchObject({ status: "running", steps: [] });
  expect(await tools.call("zoravar_do", { goal: "Another", title: "Mail" })).toMatchObject({ taskId: first.taskId });
  decide();
  await expect
    .poll(() => tools.call("zoravar_do", { taskId: first.taskId }))
    .toMatchObject({
      status: "done",
      steps: ['click button "New note"'],
    });
  expect(pressed).toEqual(["7"]);
});

test("a stop ends a job that runs between calls", async () => {
  const { taskId } = await tools.call("zoravar_do", job);
  await tools.halt("thread-1");
  decide();
  await expect(tools.call("zoravar_do", { taskId })).rejects.toMatchObject({ code: "STOPPED" });
  expect(pressed).toEqual([]);
  expect(tools.sent).toMatchObject([{ type: "fast-usage", status: "stopped", steps: 0 }]);
});

test.each([
  { limit: 5 * 60_000, outcome: { status: "stuck", message: "It took longer than 5 minutes." } },
  {
    limit: 15_000,
    outcome: { message: "OpenRouter did not answer within 15 seconds. Go on with the ordinary tools." },
  },
])(
  "a job ends after a limit of $limit ms, also if the garbage collector has run meanwhile",
  async ({ limit, outcome }) => {
    const { timeout } = AbortSignal;
    AbortSignal.timeout = (ms) => timeout.call(AbortSignal, ms === limit ? 300 : ms);
    onTestFinished(() => void Object.assign(AbortSignal, { timeout }));
    const { taskId } = await tools.call("zoravar_do", job);
    setFlagsFromString("--expose-gc");
    runInNewContext("gc")();
    await expect.poll(() => tools.call("zoravar_do", { taskId })).toMatchObject(outcome);
  },
);
