// @vitest-environment happy-dom
import { act } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeTask, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { renderPage } from "@/ui/test-page";
import { type PageWithImages, useHtmlShowImages } from "./use-html-show-images";

let shown: PageWithImages | undefined;

function Page() {
  shown = useHtmlShowImages(`<img src="/a.svg"><input>`, "b", "t");
  return null;
}

test("images that load only once the computer runs do not change a page that is already shown", async () => {
  const backend = installFakeBackend();
  const store = createAppStore();
  const page = await renderPage(
    <AppStoreContext value={store}>
      <Page />
    </AppStoreContext>,
  );
  onTestFinished(async () => {
    await page.unmount();
    vi.unstubAllGlobals();
  });
  const answer = async (json: object, status?: number) => {
    const request = await backend.take("GET /api/bots/b/workspace/file");
    await act(async () => request.respond(json, status));
  };
  await answer({ error: "The computer is asleep" }, 409);
  await vi.waitFor(() => expect(shown?.page).toContain("/a.svg"));
  const first = shown?.page;
  const tasks = [fakeTask("t", { computerStatus: "running" })];
  await act(async () => store.dispatch({ type: "botAdded", bot: fakeBot("b", { tasks }) }));
  await answer({ type: "text", content: "<svg></svg>" });
  await vi.waitFor(() => expect(shown?.images.size).toBe(1));
  expect(shown?.page).toBe(first);
});
