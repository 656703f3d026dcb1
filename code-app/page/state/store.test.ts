// @vitest-environment happy-dom
import type { DaemonMessage } from "@shared/code/daemon-protocol";
import { expect, test, vi } from "vitest";

class FakeSocket {
  onmessage = (_message: { data: string }) => {};
  constructor() {
    queueMicrotask(() => this.#receive({ kind: "server-info", serverId: "s" } as DaemonMessage));
  }
  send(call: string): void {
    this.#receive({ kind: "result", id: JSON.parse(call).id, result: { entries: [] } } as DaemonMessage);
  }
  #receive(message: DaemonMessage): void {
    this.onmessage({ data: JSON.stringify(message) });
  }
}

test("a failure disappears once the user leaves its link, or once the daemon that it needed is connected", async () => {
  vi.stubGlobal("orvaneHost", { on: () => {}, invoke: async () => ({ url: "ws://daemon", credential: null }) });
  vi.stubGlobal("WebSocket", FakeSocket);
  const { navigate, OPEN_LINK, pageState, requireDaemon, runAction } = await import("./store");
  const { connectDaemon } = await import("./connection");
  const operations = () => pageState().failures.map(({ operation }) => operation);
  await runAction(() => Promise.reject(new Error("Only web links can be opened")), OPEN_LINK);
  await runAction(async () => requireDaemon(), "stop a");
  await runAction(() => Promise.reject(new Error("The disk is full")), "send a");
  expect(operations()).toEqual([OPEN_LINK, "stop a", "send a"]);
  navigate({ screen: "chat", agentId: "b" });
  expect(operations()).toEqual(["stop a", "send a"]);
  void connectDaemon();
  await vi.waitFor(() => expect(pageState().client).toBeDefined());
  expect(operations()).toEqual(["send a"]);
});
