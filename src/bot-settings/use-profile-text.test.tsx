// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import type { Bot } from "@/lib/records/bot";
import { useAppStore } from "@/store";
import { createAppStore } from "@/store/app-store";
import { fakeBot, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { renderPage } from "@/ui/test-page";
import { type SoulText, useProfileText } from "./use-profile-text";

vi.mock("@/lib/session/identity", async (load) => ({ ...(await load<object>()), currentIdentity: () => ({}) }));
afterEach(() => vi.unstubAllGlobals());

type FieldName = "name" | "title" | "description" | "soul";

let current: SoulText;

function Field({ name }: { readonly name: FieldName }) {
  const saved = useAppStore(({ bots }) => bots[0]?.[name] ?? "");
  current = useProfileText("b", name, saved);
  return null;
}

async function renderField(field: FieldName) {
  const { take } = installFakeBackend();
  const store = createAppStore();
  const bot = fakeBot("b", { name: "Ada", soul: "Be kind." });
  store.dispatch({ type: "botAdded", bot });
  const section = (
    <AppStoreContext value={store}>
      <Field name={field} />
    </AppStoreContext>
  );
  const page = await renderPage(section);
  return {
    take,
    async reopen() {
      await page.rerender(null);
      await page.rerender(section);
    },
    changeElsewhere: (fields: Partial<Bot>) =>
      act(async () => store.dispatch({ type: "botPatched", bot: { ...bot, ...fields } })),
    /** Types `text` and simulates the backend, which stores `stored`, or rejects the change if that is missing. */
    async typeAndSave(text: string, stored?: string) {
      await act(async () => void current.change(text));
      await act(async () => {
        const saved = store.flushBotPatches("b");
        const write = await take("PATCH /api/bots/b");
        if (stored === undefined) {
          write.respond({ error: "Refused" }, 502);
          (await take("GET /api/bots/b")).respond({ bot });
        } else write.respond({ bot: { ...bot, [field]: stored } });
        await saved;
        await vi.waitFor(() => expect(store.state().bots[0]?.[field]).toBe(stored ?? bot[field]));
      });
    },
  };
}

test("a name keeps the space that the backend trimmed; an emptied name is restored when the user leaves the field", async () => {
  const { typeAndSave, reopen } = await renderField("name");
  await typeAndSave("Ada Rose ", "Ada Rose");
  expect(current).toMatchObject({ text: "Ada Rose ", isUnsaved: false });
  await typeAndSave("", "Ada Rose");
  expect(current).toMatchObject({ text: "", isUnsaved: false });
  await reopen();
  expect(current).toMatchObject({ text: "Ada Rose", isUnsaved: false });
});

test.each([
  { field: "title", text: "Baker", isUnsaved: false },
  { field: "description", text: "Cook", isUnsaved: true },
] as const)("refused text stays; a change from elsewhere replaces a title, but no blurb ($field)", async (example) => {
  const { field, ...expected } = example;
  const { typeAndSave, changeElsewhere } = await renderField(field);
  await typeAndSave("Cook");
  expect(current).toMatchObject({ text: "Cook", isUnsaved: true });
  await changeElsewhere({ [field]: "Baker" });
  expect(current).toMatchObject(expected);
});

test("the page asks before it closes while a text is being saved", async () => {
  const { typeAndSave } = await renderField("soul");
  const isClosingConfirmed = () => !dispatchEvent(new Event("beforeunload", { cancelable: true }));
  await act(async () => void current.change("Be kind and"));
  expect(isClosingConfirmed()).toBe(true);
  await typeAndSave("Be kind and brief.", "Be kind and brief.");
  expect(isClosingConfirmed()).toBe(false);
});

test("a blurb that was saved although the response was lost gives way to a later change", async () => {
  const { typeAndSave, changeElsewhere, reopen } = await renderField("description");
  await typeAndSave("Cook");
  await changeElsewhere({ description: "Cook" });
  await reopen();
  await changeElsewhere({ description: "Baker" });
  expect(current).toMatchObject({ text: "Baker", isUnsaved: false });
});

test("instructions that somebody else has changed meanwhile are overwritten only by choice", async () => {
  const { typeAndSave, changeElsewhere, take } = await renderField("soul");
  await typeAndSave("Be brief.");
  expect(current).toMatchObject({ text: "Be brief.", isUnsaved: true, theirs: undefined });
  await changeElsewhere({ soul: "Be bold." });
  expect(current).toMatchObject({ text: "Be brief.", theirs: "Be bold." });
  await act(async () => void current.change("Be brief!"));
  expect(current).toMatchObject({ text: "Be brief!", theirs: "Be bold." });
  await act(async () => void current.overwrite());
  expect((await take("PATCH /api/bots/b")).body).toEqual({ soul: "Be brief!", soulBefore: "Be bold." });
});
