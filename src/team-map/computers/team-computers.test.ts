// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { shownNotices } from "@/lib/notices/notices";
import { TeamComputers } from "./team-computers";

afterEach(() => vi.unstubAllGlobals());

test("a creation that fails after the panel was closed is reported, and trying again creates one computer", async () => {
  const requestIds: unknown[] = [];
  vi.stubGlobal("fetch", async (_path: string, options?: RequestInit) => {
    if (options?.method !== "POST") return Response.json({ configured: true });
    requestIds.push(JSON.parse(String(options.body)).requestId);
    return requestIds.length === 1 ? Response.json({ error: "Box is busy" }, { status: 503 }) : Response.json({});
  });
  const computers = new TeamComputers();
  const leaveMap = computers.follow();
  const closePanel = computers.markPanelOpen();
  await vi.waitFor(() => expect(computers.get().list).toBeDefined());
  computers.change({ newName: "Reports" });
  const creation = computers.createComputer();
  closePanel();
  leaveMap();
  await creation;
  const [notice] = shownNotices.get().notices;
  expect(notice).toMatchObject({ title: "Reports", text: "Box is busy" });
  notice?.action?.run();
  await vi.waitFor(() => expect(requestIds).toHaveLength(2));
  expect(requestIds[1]).toBe(requestIds[0]);
});
