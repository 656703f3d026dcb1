// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { button, click, renderPage } from "./test-page";
import { useFilePicker } from "./use-file-picker";

function Attach({ onPicked }: { readonly onPicked: (files: readonly File[]) => void }) {
  const [open, input] = useFilePicker(onPicked, { multiple: true });
  return (
    <>
      <button type="button" onClick={open}>
        Attach
      </button>
      {input}
    </>
  );
}

test("the button opens the dialog, and the same file can be picked twice", async () => {
  const onPicked = vi.fn();
  const page = await renderPage(<Attach onPicked={onPicked} />);
  const input = document.querySelector("input") as HTMLInputElement;
  const opened = vi.spyOn(input, "click");
  await click(button("Attach"));
  expect(opened).toHaveBeenCalledTimes(1);

  // Like the browser's, the list is emptied when the input is reset.
  const chosen: File[] = [];
  Object.defineProperty(input, "files", { get: () => chosen });
  Object.defineProperty(input, "value", { set: () => chosen.splice(0) });
  const dispatchChange = () => act(async () => void input.dispatchEvent(new Event("change", { bubbles: true })));
  const file = new File(["text"], "notes.txt");
  for (let time = 1; time <= 2; time++) {
    chosen.push(file);
    await dispatchChange();
    expect(onPicked).toHaveBeenCalledTimes(time);
    expect(onPicked).toHaveBeenLastCalledWith([file]);
  }
  await dispatchChange(); // the user cancels the file dialog
  expect(onPicked).toHaveBeenCalledTimes(2);
  await page.unmount();
});
