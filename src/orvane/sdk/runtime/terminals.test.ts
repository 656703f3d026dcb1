import { expect, test } from "vitest";
import { fakePlatform, json } from "../fake-platform";
import { backgroundShells } from "./background-shells";
import { createSandboxTerminal, sandboxSocketUrl, updateSandboxTerminal } from "./terminals";

const runtimeUrl = "https://platform.test/v1/p/box/8000";

test("falls back to the runtime's own terminal routes when the platform's are missing", async () => {
  const { routes } = fakePlatform(
    () => new Response("<html>", { headers: { "content-type": "text/html" } }),
    () => json({ id: "pty_1", command: "bash", cwd: "/workspace" }),
  );
  const { id } = await createSandboxTerminal(`${runtimeUrl}/`, { cwd: "/workspace" });
  await updateSandboxTerminal(runtimeUrl, id, { size: { cols: 80, rows: 24 } });
  expect(routes()).toEqual(["POST /p/box/8000/zendrel/pty", "POST /p/box/8000/pty", "PUT /p/box/8000/pty/pty_1"]);
  expect(await sandboxSocketUrl("zpty_1", runtimeUrl)).toBe(
    "wss://platform.test/v1/p/box/8000/zendrel/pty/zpty_1/connect?token=secret",
  );
});

test("a long output is read from its tail, starting at a whole line, and other conversations are denied", async () => {
  const { routes } = fakePlatform(({ path }) => {
    if (path.includes("cursor=0")) return json({ output: "start", cursor: 65_536, size: 100_000 });
    if (path.includes("/output")) return json({ output: "half a line\nwhole line\n" });
    return json({ id: "sh 1", sessionID: "ses_1", status: "Running" });
  });
  const runtime = { runtimeUrl, opencodeSessionId: "ses_1", sandboxId: "box" };
  const shells = backgroundShells(async () => runtime);
  expect(await shells.output("sh 1")).toEqual({ text: "whole line\n", truncated: true });
  expect(routes().at(-1)).toBe("GET /p/box/8000/shell/sh%201/output?cursor=34464&limit=65536");
  await expect(shells.stop("sh 1", "ses_2")).rejects.toMatchObject({ status: 404 });
  expect(routes().filter((route) => route.startsWith("DELETE"))).toEqual([]);
});
