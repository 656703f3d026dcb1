// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { renderPage } from "@/ui/test-page";
import { WorkCard } from "./work-card";

test("a card that is fading out shows no stale status", async () => {
  const card = (visible: boolean) => (
    <WorkCard visible={visible} avatar={<i>face</i>} name="Ada" label="Thinking" onWatch={() => {}} />
  );
  const page = await renderPage(card(true));
  expect(document.querySelectorAll("button")).toHaveLength(1);
  await page.rerender(card(false));
  expect(document.body.textContent).toBe("face");
  await page.unmount();
});
