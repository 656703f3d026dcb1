import { expect, test } from "vitest";
import { shortContainerId } from "./inventory/computer-state";
import { isVmReady, needsReplacement, parseStatus, readinessText } from "./local-vm/local-vm-status";

const SOUND = { container: "running", imageMatches: true, managed: true, ready: true };

test.each([
  { status: SOUND, replace: false, ready: true, text: "Ready" },
  { status: { ...SOUND, container: "stopped", ready: false }, replace: false, ready: false, text: "Not ready" },
  { status: { ...SOUND, security: "unsafe" }, replace: true, ready: true, text: "Ready" },
  { status: { ...SOUND, managed: "yes" }, replace: true, ready: true, text: "Ready" },
  { status: { container: "missing", problem: "Not created" }, replace: false, ready: false, text: "Not created" },
  {
    status: { ...SOUND, mode: "per-bot", runtime: "container", daemonUp: true, image: "desktop:1" },
    replace: false,
    ready: false,
    text: "Per-bot mode requires Docker or Podman",
  },
  { status: null, replace: true, ready: false, text: "Not ready" },
])("a Local VM with the status $status", ({ status, replace, ready, text }) => {
  const parsed = parseStatus(status);
  expect(needsReplacement(parsed)).toBe(replace);
  expect(isVmReady(parsed)).toBe(ready);
  expect(readinessText(parsed)).toBe(text);
});

test("the id of a container is the end of its name", () => {
  expect(shortContainerId("desk-4A1B9C0D3E2F")).toBe("9c0d3e2f");
  expect(shortContainerId("desk4a1b9c0d3e2f")).toBe("unknown");
  expect(shortContainerId("desk-4a1b9c0d3e2")).toBe("unknown");
});
