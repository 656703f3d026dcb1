// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { shownNotices } from "@/lib/notices/notices";
import { button, click, renderPage } from "@/ui/test-page";
import { KickButton } from "./kick-button";

afterEach(() => vi.unstubAllGlobals());

test("a failed kick shows on the button, or in a notice once the user has left the thread", async () => {
  const answers: ((response: Response) => void)[] = [];
  vi.stubGlobal("fetch", () => new Promise<Response>((resolve) => answers.push(resolve)));
  const respondWithError = () =>
    act(async () => answers.at(-1)?.(Response.json({ error: "The computer is gone" }, { status: 502 })));
  const page = await renderPage(<KickButton botId="b" threadId="t" />);
  await click(button("Kick"));
  await respondWithError();
  expect(button("Kick failed")).toBeDefined();
  expect(shownNotices.get().notices).toEqual([]);

  await click(button("Kick failed"));
  await page.unmount();
  await respondWithError();
  expect(shownNotices.get().notices).toMatchObject([{ title: "Kick failed", text: "The computer is gone" }]);
});
