// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { renderPage } from "@/ui/test-page";
import { IdeRequestCard } from "./request-card";

test("control characters cannot disguise a file's name or its new text", async () => {
  const disguised = "notes\u202etxt.sh";
  const request = {
    ...{ id: "r", kind: "tool", name: "write", actions: [] },
    ...{ title: `Write ${disguised}`, summary: disguised, description: disguised },
  };
  const page = await renderPage(
    <IdeRequestCard request={request} isBusy={false} onAnswer={() => {}} onAnswers={() => {}} />,
  );
  expect(document.body.textContent).not.toContain("\u202e");
  expect(document.body.textContent?.match(/notes\\u202etxt\.sh/g)).toHaveLength(3);
  await page.unmount();
});
