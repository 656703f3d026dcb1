// @vitest-environment happy-dom
import { act } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { AppStoreProvider } from "@/store";
import { installFakeBackend } from "@/store/fake-backend";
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
