// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { renderPage } from "@/ui/test-page";
import { SheetPreview } from "./sheet-preview";
import { SlideView } from "./slide-view";

test("a very long text in a workbook or slide is cut, so that it cannot freeze the app", async () => {
  const text = "word ".repeat(100_000);
  const slide = { title: text, lines: [{ text, level: 0 }], image: undefined };
  await renderPage(
    <>
      <SheetPreview sheets={[{ name: "Sheet", rows: [[text]] }]} />
      <SlideView slide={slide} index={0} />
    </>,
  );
  expect(document.body.textContent.match(/word/g)?.length).toBeGreaterThan(100);
  expect(document.body.textContent.length).toBeLessThan(2000);
});
