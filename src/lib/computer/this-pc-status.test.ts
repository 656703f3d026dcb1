import { expect, test } from "vitest";
import { localConnectionStatus } from "./this-pc-status";

const IDLE = { stopping: false, stopConfirmed: true, inputsReleased: true, halted: false, connection: "connected" };

test.each([
  [{}, null],
  [{ stopping: true, stopConfirmed: false }, "Stopping…"],
  [{ stopConfirmed: false, halted: true }, "Stop could not be confirmed"],
  [{ stopConfirmed: false, inputsReleased: false }, "Stop could not be confirmed — check for held keys"],
  [{ halted: true, connection: "offline" }, "Stopped on this computer"],
  [{ connection: "rejected" }, "Needs reconnecting"],
])("the status %o reads %s", (fields, text) => {
  expect(localConnectionStatus({ ...IDLE, ...fields })).toBe(text);
});
