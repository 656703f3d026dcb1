// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { InlineRenameField } from "./inline-rename-field";
import { button, click, fill, focused, press, renderPage } from "./test-page";

let page: Awaited<ReturnType<typeof renderPage>>;
afterEach(() => page.unmount());

const onCommit = vi.fn();
const onEditingChange = vi.fn();

async function startRenaming(typed: string) {
  onCommit.mockClear();
  onEditingChange.mockClear();
  page = await renderPage(<InlineRenameField value="Scout" onCommit={onCommit} onEditingChange={onEditingChange} />);
  button("Rename Scout").focus();
  await press("Enter");
  await fill(typed);
}

test.each<[string, string, () => Promise<void>, string[]]>([
  ["Enter saves the trimmed name", "  Forge ", () => press("Enter"), ["Forge"]],
  ["Enter on an empty name keeps the old one", "  ", () => press("Enter"), []],
  ["Enter on the same name does not commit", "Scout", () => press("Enter"), []],
  ["Escape keeps the old one", "Forge", () => press("Escape"), []],
  ["the tick saves", "Forge", () => click(button("Save")), ["Forge"]],
  ["the cross keeps the old one", "Forge", () => click(button("Cancel")), []],
])("%s", async (_, typed, finish, names) => {
  await startRenaming(typed);
  await finish();
  expect(onCommit.mock.calls.flat()).toEqual(names);
  expect(onEditingChange.mock.calls.flat()).toEqual([true, false]);
  expect(focused()).toBe("Rename Scout");
});

test("saves once on blur", async () => {
  await startRenaming("Forge");
  await act(async () => document.querySelector("input")?.blur());
  expect(onCommit.mock.calls).toEqual([["Forge"]]);
});

test("Enter during an IME composition does not save", async () => {
  await startRenaming("Forge");
  await press("Enter", { isComposing: true });
  expect(onCommit).not.toHaveBeenCalled();
  expect(document.querySelector("input")?.value).toBe("Forge");
});

test("an external rename does not interrupt editing", async () => {
  await startRenaming("Forge");
  await page.rerender(<InlineRenameField value="Post" onCommit={onCommit} />);
  expect(document.querySelector("input")?.value).toBe("Forge");
  await press("Escape");
  expect(document.body.textContent).toBe("Post");
});
