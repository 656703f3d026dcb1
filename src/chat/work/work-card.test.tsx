// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { drawPage } from "@/ui/drawn-page";
import { WorkCard } from "./work-card";

test("a card that is leaving offers nothing to stop", async () => {
  const card = (visible: boolean) => (
    <WorkCard visible={visible} avatar={<i>face</i>} name="Ada" label="Thinking" onStop={() => {}} />
  );
  const page = await drawPage(card(true));
  expect(document.querySelectorAll("button")).toHaveLength(1);
  await page.draw(card(false));
  expect(document.body.textContent).toBe("face");
  await page.leave();
});
