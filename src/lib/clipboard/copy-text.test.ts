// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { closeNotice, shownNotices } from "@/lib/notices/notices";
import { offerLostText } from "./copy-text";

test("a text that is stored nowhere else stays on offer until it has been copied", async () => {
  const write = vi.spyOn(navigator.clipboard, "writeText").mockRejectedValueOnce(new Error("Not allowed"));
  write.mockResolvedValueOnce();
  const offer = () => shownNotices.get().notices.find(({ title }) => title === "Juno is gone");
  /** Presses "Copy text", which closes the notice. */
  const pressCopy = () => {
    const { id = "", action } = offer() ?? {};
    closeNotice(id);
    action?.run();
  };
  offerLostText({ title: "Juno is gone", text: "You had not sent: “Dear…”" }, "Dear all");
  pressCopy();
  await vi.waitFor(() => expect(offer()).toBeDefined());
  expect(shownNotices.get().notices).toMatchObject([{ isError: true, text: expect.stringContaining("copy") }, {}]);
  pressCopy();
  await vi.waitFor(() => expect(write.mock.calls).toEqual([["Dear all"], ["Dear all"]]));
  expect(offer()).toBeUndefined();
});
