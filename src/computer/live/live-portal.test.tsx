// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { keepInput } from "@/lib/drafts/kept-input";
import type { MessageCard } from "@/lib/records/card";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeSteps } from "@/store/fake-records";
import { AppStoreContext } from "@/store/hooks";
import { button, press, renderPage } from "@/ui/test-page";
import { LivePortal } from "./live-portal";

test("after a turn, a shown file has the changes of commands, and stays if the computer was stopped", async () => {
  const respond = vi.fn((_address: string) => Response.json({ type: "text", content: "Draft" }));
  vi.stubGlobal("fetch", async (address: string) => respond(address));
  const tools = [
    { name: "write", ok: true, input: "a.txt\n\nDraft" },
    { name: "bash", ok: true, input: "sed -i s/Draft/Final/ *.txt" },
  ];
  const store = createAppStore();
  const portal = (busy: boolean) => (
    <AppStoreContext value={store}>
      <LivePortal bot={fakeBot("b", { busy, messages: fakeSteps(tools) })} />
    </AppStoreContext>
  );
  const shownText = () => document.querySelector('[aria-label="Code window"]')?.textContent;
  const page = await renderPage(portal(true));
  await vi.waitFor(() => expect(shownText()).toContain("Draft"));

  respond.mockImplementation(() => Response.json({ type: "text", content: "Final" }));
  await page.rerender(portal(false));
  await vi.waitFor(() => expect(shownText()).toContain("Final"));

  await page.rerender(portal(true));
  respond.mockClear().mockImplementation(() => Response.json({ error: "The computer is asleep" }, { status: 409 }));
  await page.rerender(portal(false));
  expect(respond.mock.calls.flat()).toContainEqual(expect.stringContaining("a.txt&wake=0"));
  expect(shownText()).toContain("Final");
  await page.unmount();
  vi.unstubAllGlobals();
});

test("if a page of a bot's site goes to another one, the user can return with Reload, or with Back if they caused it", async () => {
  vi.stubGlobal("fetch", async () => Response.json({ type: "text", content: "<h1>Quiz</h1>" }));
  const messages = fakeSteps([{ name: "write", ok: true, input: "site/index.html\n\n<h1>Quiz</h1>" }]);
  const page = await renderPage(
    <AppStoreContext value={createAppStore()}>
      <LivePortal bot={fakeBot("b", { messages })} />
    </AppStoreContext>,
  );
  const browser = () => document.querySelector('[aria-label="Browser window"]');
  const goToScores = async (isByUser: boolean) => {
    await vi.waitFor(() => expect(browser()?.querySelector("iframe")?.title).toBe("index.html"));
    const frame = browser()?.querySelector("iframe");
    const source = {} as never;
    Object.defineProperty(frame, "contentWindow", { value: source });
    if (isByUser) frame?.focus();
    window.dispatchEvent(new MessageEvent("message", { source, data: { htmlFrameLink: "scores.html" } }));
    await vi.waitFor(() => expect(browser()?.textContent).toContain("site/scores.html"));
  };
  await goToScores(false);
  await act(async () => button("Reload").click());
  await goToScores(true);
  await act(async () => button("Back").click());
  await vi.waitFor(() => expect(browser()?.textContent).toContain("site/index.html"));
  await page.unmount();
  vi.unstubAllGlobals();
});

test("while a bot lists a folder of the user's own computer, the file manager does not show the cloud computer's files", async () => {
  vi.stubGlobal("fetch", async () =>
    Response.json({ entries: [{ path: "/workspace/uploads", name: "uploads", type: "directory" }] }),
  );
  const store = createAppStore();
  const input = JSON.stringify({ connector: "my-computer", action: "fs.list", args: { path: "/home/ada" } });
  const portal = (tool: object) => (
    <AppStoreContext value={store}>
      <LivePortal
        bot={fakeBot("b", { busy: true, messages: fakeSteps([{ name: "zendrel_connectors_call", input, ...tool }]) })}
      />
    </AppStoreContext>
  );
  const page = await renderPage(portal({}));
  await page.rerender(portal({ ok: true, output: '{"entries":[{"name":"invoice.pdf"}]}' }));
  const shown = () => document.querySelector('[aria-label="File Manager window"]')?.textContent;
  await vi.waitFor(() => expect(shown()).toContain("invoice.pdf"));
  expect(shown()).not.toContain("uploads");
  await page.unmount();
  vi.unstubAllGlobals();
});

test.each<{ asksFor: string; card: Partial<MessageCard>; sent: string[]; kept: string | undefined }>([
  { asksFor: "approval", card: { tool: "bash" }, sent: [], kept: "yes" },
  { asksFor: "an answer", card: {}, sent: ["yes"], kept: undefined },
])("the mascot takes a message like the chat does while the bot asks for $asksFor", async ({ card, sent, kept }) => {
  vi.stubGlobal("fetch", async () => Response.json({}));
  const store = createAppStore();
  const dispatch = vi.spyOn(store, "dispatch").mockReturnValue();
  const request = { title: "", subtitle: "ls", options: [], requestId: "r", ...card } as MessageCard;
  const bot = fakeBot("b", {
    activity: "waiting-on-you",
    messages: [{ id: "ask", role: "bot", kind: "options", card: request, at: 1, parentId: null }],
    activeLeafId: "ask",
  });
  keepInput("live desktop message b-t1", "yes");
  const page = await renderPage(
    <AppStoreContext value={store}>
      <LivePortal bot={bot} fullscreen />
    </AppStoreContext>,
  );
  button("b: poke or drag").focus();
  await act(async () => button("b: poke or drag").click());
  const field = document.querySelector("textarea");
  field?.focus();
  await press("Enter");
  expect(dispatch.mock.calls.flatMap(([action]) => (action.type === "send" ? action.text : []))).toEqual(sent);
  expect(document.querySelector("textarea")?.value).toBe(kept);
  expect(document.querySelector('[role="alert"]')?.textContent.includes("in the chat") ?? false).toBe(kept === "yes");
  await page.unmount();
  vi.unstubAllGlobals();
});
