// @vitest-environment happy-dom
import { useState } from "react";
import { expect, test, vi } from "vitest";
import { Button } from "./button";
import { button, click, focused, renderPage } from "./test-page";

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

test("a busy button submits only once and does not lose focus", async () => {
  const page = await renderPage(<Form />);
  await click(button("Send"));
  await click(button("Send"));
  expect([send.mock.calls.length, focused()]).toEqual([1, "Send"]);
  await page.unmount();
});
