// @vitest-environment happy-dom
import { expect, onTestFinished, test } from "vitest";
import { click, press, renderPage } from "@/ui/test-page";
import { DesignSessionContext } from "../session-context";
import { frame, manifestText, openTestDesign, text } from "../test-design";
import { useEditorShortcuts } from "./use-editor-shortcuts";

function Shortcuts() {
  useEditorShortcuts();
  return null;
}

test.each([
  { ending: "Escape", end: () => press("Escape") },
  { ending: "a click", end: () => click(document.body) },
])("if an agent deletes the text that the user types in, letters are no shortcuts until $ending", async ({ end }) => {
  const words = () => frame("root", [text("words"), text("more")]);
  const { session, changeOnDisk } = await openTestDesign({ home: words(), about: words() });
  const { unmount } = await renderPage(
    <DesignSessionContext value={session}>
      <Shortcuts />
    </DesignSessionContext>,
  );
  onTestFinished(unmount);
  session.editor.set({ selection: { board: "home", nodes: ["words"] }, editing: { board: "home", node: "words" } });
  await changeOnDisk({ "design.json": manifestText(["about"]) });
  expect(session.editor.get()).toMatchObject({ editing: null, selection: null });

  await press("a", { ctrlKey: true });
  for (const key of ["T", "o", " ", "Backspace", "r"]) await press(key);
  expect(session.editor.get().tool).toBe("select");
  expect(session.document.get().snapshot?.artboards.get("about")?.children).toHaveLength(2);
  await end();
  await press("r");
  expect(session.editor.get().tool).toBe("rect");

  // The user's own changes leave the shortcuts on.
  session.editor.set({ selection: { board: "about", nodes: ["more"] }, editing: { board: "about", node: "more" } });
  session.document.undo();
  session.editor.set({ editing: null });
  await press("o");
  expect(session.editor.get().tool).toBe("ellipse");
});
