// @vitest-environment happy-dom
import type { IdeAgentSummary } from "@shared/code-remote/records";
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { renderPage } from "@/ui/test-page";
import { saveSeenPending } from "./pending-requests";
import { useIdePendingApprovals } from "./use-pending-approvals";

const notify = vi.fn();
let requests: readonly string[];
let isPaired: boolean;
let page: Awaited<ReturnType<typeof renderPage>>;

function Home({ isRemoteOpen = false }) {
  return useIdePendingApprovals(isRemoteOpen);
}

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  notify.mockClear();
  requests = ["1", "2"];
  isPaired = true;
  vi.stubGlobal(
    "Notification",
    class {
      static permission = "granted";
      constructor(title: string, { body }: NotificationOptions) {
        notify(title, body);
      }
    },
  );
  vi.stubGlobal("fetch", async (path: string) => {
    if (path === "/api/ide/pairing") return Response.json({ paired: isPaired, name: "Laptop" });
    const pending = requests.map((id) => ({ id, kind: "permission", name: "write", actions: [] }));
    const agent: IdeAgentSummary = { id: "a", file: "agents/a.json", status: "running", pending };
    return Response.json({ ok: true, state: { at: "", agents: [agent] } });
  });
});
afterEach(async () => {
  await page.unmount();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

async function returnToAppAfter(milliseconds: number): Promise<void> {
  for (const state of ["hidden", "visible"] as const) {
    vi.spyOn(document, "visibilityState", "get").mockReturnValue(state);
    await act(async () => document.dispatchEvent(new Event("visibilitychange")));
    if (state === "hidden") vi.setSystemTime(Date.now() + milliseconds);
  }
  await act(() => vi.advanceTimersByTimeAsync(0));
}

test("waiting requests are counted at most once a minute, and notified until the list has shown them", async () => {
  page = await renderPage(<Home />);
  expect(document.body.textContent).toBe("2");
  expect(notify.mock.calls).toEqual([["Orvane Code", "2 approvals are waiting."]]);

  saveSeenPending(["a:1", "a:2"]);
  requests = ["1", "2", "3"];
  await returnToAppAfter(59_000);
  expect(document.body.textContent).toBe("2");
  await returnToAppAfter(1000);
  expect(document.body.textContent).toBe("3");
  expect(notify).toHaveBeenCalledTimes(2);
  expect(notify).toHaveBeenLastCalledWith("Orvane Code", "An agent is waiting for your approval.");
});

test("requests are counted when the remote closes, because the user can answer them or unpair the phone there", async () => {
  page = await renderPage(<Home isRemoteOpen />);
  expect(document.body.textContent).toBe("0");
  const closeRemote = async () => {
    await page.rerender(<Home isRemoteOpen />);
    await page.rerender(<Home />);
    await act(() => vi.advanceTimersByTimeAsync(3000));
    return document.body.textContent;
  };
  expect(await closeRemote()).toBe("2");
  requests = ["2"];
  expect(await closeRemote()).toBe("1");
  isPaired = false;
  expect(await closeRemote()).toBe("0");
});
