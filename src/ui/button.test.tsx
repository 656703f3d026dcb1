// @vitest-environment happy-dom
import { useState } from "react";
import { expect, test, vi } from "vitest";
import { Button } from "./button";
import { button, click, drawPage, focused } from "./drawn-page";

const send = vi.fn((event: { preventDefault: () => void }) => event.preventDefault());

function Form() {
  const [isBusy, setBusy] = useState(false);
  return (
    <form onSubmit={send}>
      <Button type="submit" busy={isBusy} onClick={() => setBusy(true)}>
        Send
      </Button>
    </form>
  );
}

test("a button that is at work sends once and keeps the place of whoever uses the keyboard", async () => {
  const page = await drawPage(<Form />);
  await click(button("Send"));
  await click(button("Send"));
  expect([send.mock.calls.length, focused()]).toEqual([1, "Send"]);
  await page.leave();
});
