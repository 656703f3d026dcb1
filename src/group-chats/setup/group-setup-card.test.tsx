// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeGroup, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, click, renderPage } from "@/ui/test-page";
import { GroupSetupCard } from "./group-setup-card";

afterEach(() => vi.unstubAllGlobals());

test("who answers in a new group chat stays chosen while the user looks at another chat", async () => {
  const { take } = installFakeBackend();
  const group = fakeGroup("g", { memberIds: ["b"], defaultResponder: { kind: "mentions" } });
  const open = () =>
    renderPage(
      <AppStoreContext value={createAppStore()}>
        <GroupSetupCard group={group} members={[fakeBot("b")]} />
      </AppStoreContext>,
    );
  const everyone = () => document.querySelectorAll<HTMLElement>('[role="radio"]')[1] as HTMLElement;
  const page = await open();
  await click(everyone());
  await page.unmount();
  const again = await open();
  expect(everyone().getAttribute("aria-checked")).toBe("true");
  await click(button("Save & continue"));
  expect((await take("PATCH /api/groups/g/setup")).body).toMatchObject({ defaultResponder: { kind: "everyone" } });
  await again.unmount();
});
