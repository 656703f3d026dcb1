// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";

test("the Enter that has opened a chat does not send its draft while it is held", async () => {
  localStorage.setItem("draft.a", "Not finished");
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  vi.stubGlobal("orvaneHost", { invoke: async () => {} });
  const { Composer } = await import("./composer");
  const send = vi.fn(async () => "a");
  const root = createRoot(document.body);
  const composer = (
    <Composer draftId="a" onSend={send}>
      Mode
    </Composer>
  );
  await act(async () => root.render(composer));
  const pressEnter = (repeat: boolean) => {
    const enter = new KeyboardEvent("keydown", { key: "Enter", repeat, bubbles: true, cancelable: true });
    return act(async () => document.querySelector("textarea")?.dispatchEvent(enter));
  };
  await pressEnter(true);
  expect(send).not.toHaveBeenCalled();
  await pressEnter(false);
  expect(send).toHaveBeenCalledOnce();
  await act(async () => root.unmount());
});
