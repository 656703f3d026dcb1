// @vitest-environment happy-dom
import { act } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { AppStoreProvider } from "@/store";
import { createAppStore } from "@/store/app-store";
import { fakeBot, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, click, renderPage } from "@/ui/test-page";
import { ServicePreview } from "./service-preview";

test("a served page stays open if only the renewal of its sign-in fails", async () => {
  const backend = installFakeBackend();
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  const page = await renderPage(
    <AppStoreProvider>
      <ServicePreview fill url="about:blank" label="localhost:3000" />
    </AppStoreProvider>,
  );
  onTestFinished(async () => {
    await page.unmount();
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });
  const answerSignIn = async (status: number) => {
    const request = await backend.take("POST /api/preview/auth");
    await act(async () => request.respond({ error: "No network" }, status));
  };
  const shownPage = () => document.querySelector("iframe");
  await answerSignIn(200);
  await vi.waitFor(() => expect(shownPage()).not.toBeNull());
  const opened = shownPage();
  vi.advanceTimersByTime(55_000);
  await answerSignIn(502);
  await act(() => new Promise((resolve) => setTimeout(resolve)));
  expect(shownPage()).toBe(opened);

  await click(button("Reload preview"));
  await answerSignIn(502);
  await vi.waitFor(() => expect(document.body.textContent).toContain("No network"));
});

test.each([
  { label: "localhost:3000/index.html", wakeOnReload: "" },
  { label: "localhost:3000", wakeOnReload: "&wake=0" }, // A server's start page is not shown from its file.
])(
  "after a turn, $label is replaced if the bot has changed its file and the user has left the page",
  async ({ label, wakeOnReload }) => {
    const backend = installFakeBackend();
    const store = createAppStore();
    const tool = { name: "write", input: '{"filePath":"/workspace/index.html"}' };
    const messages = [{ id: "m1", role: "bot", kind: "activity", at: 0, tool }] as const;
    const bot = (busy = false) => fakeBot("b1", { busy, messages });
    store.dispatch({ type: "botAdded", bot: bot() });
    const page = await renderPage(
      <AppStoreContext value={store}>
        <ServicePreview fill url="about:blank" label={label} />
      </AppStoreContext>,
    );
    onTestFinished(async () => {
      await page.unmount();
      vi.unstubAllGlobals();
    });
    const respond = async (route: string, json: object, status?: number) => {
      const request = await backend.take(route);
      await act(async () => request.respond(json, status));
    };
    const FILE = "GET /api/bots/b1/workspace/file?threadId=b1-t1&path=%2Fworkspace%2F";
    const sendFiles = async (price: string, styleStatus: number) => {
      await respond(`${FILE}index.html`, { type: "text", content: `<link rel="stylesheet" href="page.css">${price}` });
      await respond(`${FILE}page.css`, { type: "text", content: "p {}" }, styleStatus);
    };
    const frames: unknown[] = [];
    const finishTurn = async (price: string, styleStatus = 200) => {
      for (const busy of [true, false]) {
        await act(async () => store.dispatch({ type: "botPatched", bot: bot(busy), isLive: true }));
        await sendFiles(price, styleStatus);
      }
      frames.push(document.querySelector("iframe"));
    };
    await respond("POST /api/preview/auth", {});
    await sendFiles("3.50", 200);
    await finishTurn("3.50");
    await finishTurn("3.50", 404); // Styles that can't be read are no change.
    await finishTurn("3.70");
    expect(frames[0]).not.toBeNull();
    expect(frames[1]).toBe(frames[0]);
    expect(frames[2]).not.toBe(frames[1]);

    const frame = document.querySelector("iframe");
    frame?.focus();
    await finishTurn("3.90");
    expect(frames[3]).toBe(frame);
    frame?.blur();
    await act(async () => window.dispatchEvent(new Event("focus")));
    expect(document.querySelector("iframe")).not.toBe(frame);

    // Only the click wakes the computer, which the user may have stopped before the next refresh.
    await click(button("Reload preview"));
    expect(backend.requests.map(({ route }) => route)).toEqual([`${FILE}index.html${wakeOnReload}`]);
    await sendFiles("3.90", 200);
    await act(async () => store.dispatch({ type: "botPatched", bot: bot(true), isLive: true }));
    expect(backend.requests.map(({ route }) => route)).toEqual([`${FILE}index.html&wake=0`]);
  },
);
