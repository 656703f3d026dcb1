// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { createAppStore } from "@/store/app-store";
import { fakeBot, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, click, fill, renderPage } from "@/ui/test-page";
import { BotSecretsSection } from "./secrets-section";

test("a secret can't be typed while another one is saved, and a refused one stays", async () => {
  const { take } = installFakeBackend();
  await renderPage(
    <AppStoreContext value={createAppStore()}>
      <BotSecretsSection bot={fakeBot("b")} />
    </AppStoreContext>,
  );
  const fields = () => [...document.querySelectorAll<HTMLInputElement>("form input:not([type=checkbox])")];
  await act(async () => (await take("GET /api/bots/b/secrets")).respond({ secrets: [], managed: 0 }));
  await click(button("Add secret"));
  for (const [index, text] of ["MY_KEY", "first"].entries()) await fill(text, fields()[index]);
  await click(button("Save"));
  expect(fields().map(({ disabled }) => disabled)).toEqual([true, true]);
  await act(async () => (await take("POST /api/bots/b/secrets")).respond({ error: "Refused" }, 502));
  await act(() => vi.waitFor(() => expect(document.body.textContent).toContain("Refused")));
  expect(fields().map(({ disabled, value }) => [disabled, value])).toEqual([
    [false, "MY_KEY"],
    [false, "first"],
  ]);
});
