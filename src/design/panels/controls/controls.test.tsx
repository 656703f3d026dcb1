// @vitest-environment happy-dom
import { act, useState } from "react";
import { expect, test } from "vitest";
import { button, click, fill, press, renderPage } from "@/ui/test-page";
import { isGestureActive, takeUndoStepMark, type UndoStepMark } from "../../model/document/commit-keys";
import { SelectField } from "./choice-fields";
import { hexToHsv, hsvToHex } from "./hsv";
import { NumberField } from "./number-fields";

type Commit = [value: string | null, mark: UndoStepMark];

function GapField({ initial, commits }: { readonly initial: string | null; readonly commits: Commit[] }) {
  const [value, setValue] = useState(initial);
  function commit(next: string | null) {
    commits.push([next, takeUndoStepMark()]);
    setValue(next);
  }
  return <NumberField px label="Gap" value={value} placeholder="16" onCommit={commit} />;
}

async function renderNumberField(initial: string | null) {
  const commits: Commit[] = [];
  const { unmount } = await renderPage(<GapField initial={initial} commits={commits} />);
  const input = document.getElementsByTagName("input")[0] as HTMLInputElement;
  await click(input);
  const pointAtLabel = (type: string, init: PointerEventInit) =>
    act(
      async () => void input.previousElementSibling?.dispatchEvent(new PointerEvent(type, { bubbles: true, ...init })),
    );
  return { commits, input, pointAtLabel, unmount };
}

test.each([
  { typed: " 024 ", key: "Enter", commits: [["24px", "alone"]], shown: "24" },
  { typed: "a{b}", key: "Enter", commits: [], shown: "16" },
  { typed: "1.5rem", key: "Enter", commits: [["1.5rem", "alone"]], shown: "1.5rem" },
  { typed: "13,5", key: "Enter", commits: [["13.5px", "alone"]], shown: "13.5" },
  { typed: "２４％", key: "Enter", commits: [["24%", "alone"]], shown: "24%" },
  { typed: "", key: "Enter", commits: [[null, "alone"]], shown: "" },
  { typed: "24", key: "Escape", commits: [], shown: "16" },
  { typed: "50%", key: "ArrowUp", commits: [["51%", false]], shown: "51%" },
  { typed: "auto", key: "ArrowUp", commits: [], shown: "auto" },
])("a pixel field with $typed and $key", async ({ typed, key, commits, shown }) => {
  const field = await renderNumberField("16px");
  await fill(typed);
  await press(key);
  expect([field.commits, field.input.value]).toEqual([commits, shown]);
  await field.unmount();
});

test("scrubbing starts from the placeholder, opens one undo step, and ends its gesture on unmount", async () => {
  const { commits, pointAtLabel, unmount } = await renderNumberField(null);
  await pointAtLabel("pointerdown", { clientX: 100 });
  await pointAtLabel("pointermove", { clientX: 107 });
  await pointAtLabel("pointermove", { clientX: 104, shiftKey: true });
  expect(commits).toEqual([
    ["23px", "open"],
    ["56px", false],
  ]);
  expect(isGestureActive()).toBe(true);
  await unmount();
  expect(isGestureActive()).toBe(false);
});

test("a select field offers a hand-written value first", async () => {
  const options = ["space-between", "flex-end"];
  await renderPage(
    <SelectField label="Align" value="left" options={options} names={{ "flex-end": "End" }} onCommit={() => {}} />,
  );
  await click(button("Align"));
  const items = [...document.querySelectorAll('[role="menuitemradio"]')];
  expect(items.map((item) => item.textContent)).toEqual(["Left", "Space between", "End"]);
});

test("colours survive the conversion to HSV and back", () => {
  const colors = ["#000000", "#ffffff", "#00ff00", "#c81e5a", "#3a7bd5"];
  expect(colors.flatMap((color) => hexToHsv(color) ?? []).map(hsvToHex)).toEqual(colors);
  expect([" FFF ", "#12345"].map(hexToHsv)).toEqual([{ h: 0, s: 0, v: 1 }, null]);
});
