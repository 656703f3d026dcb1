// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { createAppStore } from "@/store/app-store";
import { fakeBot, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, click, fill, renderPage } from "@/ui/test-page";
import { BotSecretsSection } from "./secrets-section";

async function openForm() {
  const { take } = installFakeBackend();
  await renderPage(
    <AppStoreContext value={createAppStore()}>
      <BotSecretsSection bot={fakeBot("b")} />
    </AppStoreContext>,
  );
  await act(async () => (await take("GET /api/bots/b/secrets")).respond({ secrets: [], managed: 0 }));
  await click(button("Add secret"));
  return take;
}
const fields = () => [...document.querySelectorAll<HTMLInputElement>("form input:not([type=checkbox])")];

test("a secret can't be typed while another one is saved, and a refused one stays", async () => {
  const take = await openForm();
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

test.each([
  { pasted: " sk_live_1 ", saved: "sk_live_1" },
  { pasted: "-----BEGIN KEY-----\nabc\n", saved: "-----BEGIN KEY-----\nabc\n" }, // some programs need the last line break
])("$pasted is saved as $saved", async ({ pasted, saved }) => {
  const take = await openForm();
  await fill("MY_KEY", fields()[0]);
  const clipboardData = new DataTransfer();
  clipboardData.setData("text/plain", pasted);
  const paste = new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true });
  await act(async () => fields()[1]?.dispatchEvent(paste));
  if (!paste.defaultPrevented) await fill(pasted, fields()[1]);
  await click(button("Save"));
  expect((await take("POST /api/bots/b/secrets")).body).toMatchObject({ value: saved });
});
