import { HttpError, jsonResponse } from "@/orvane/backend/router/responses";
import { registerGet, registerPatch, registerPost } from "@/orvane/backend/router/router";
import type { TeamComputer } from "@/team-map/computers/team-computer";

const START_MS = 1500;

/** Simulates a platform that hosts computers shared by teams. */
export interface ComputerServer {
  /** Gives the first computer's desktop to another viewer, or takes it back. */
  toggleOtherViewer(): void;
  toggleAccount(): void;
}

export function registerComputerRoutes(): ComputerServer {
  let isConfigured = true;
  let computers: readonly TeamComputer[] = [
    { id: "studio-desk", name: "Studio desk", state: "running", section: "Studio", held: false },
    {
      id: "spare",
      name: "Spare desktop",
      state: "stopped",
      section: null,
      held: false,
      problem: "It ran out of disk.",
    },
  ];
  /** The created computers by request id, so that a repeated request does not create a second one. */
  const created = new Map<string, TeamComputer>();
  const leases = new Map<string, string>();

  const change = (id: string, changes: Partial<TeamComputer>) => {
    const computer = computers.find((candidate) => candidate.id === id);
    if (!computer) throw new HttpError("No such computer", 404);
    const changed = { ...computer, ...changes };
    computers = computers.map((other) => (other.id === id ? changed : other));
    return jsonResponse({ computer: changed });
  };

  registerGet("/api/team-computers", () => jsonResponse({ computers, configured: isConfigured }));
  registerPost("/api/team-computers", async ({ body }) => {
    const { name, requestId } = (await body()) as { name: string; requestId: string };
    const id = `computer-${created.size + 1}`;
    const computer = created.get(requestId) ?? { id, name, state: "stopped", section: null, held: false };
    if (!created.has(requestId)) computers = [...computers, computer];
    created.set(requestId, computer);
    return jsonResponse({ computer }, 201);
  });
  registerPatch("/api/team-computers/:id", async ({ params, body }) => {
    const { section } = (await body()) as { section: string | null };
    return change(params.id, { section });
  });
  registerPost("/api/team-computers/:id/control", async ({ params, body }) => {
    const { action, controlLeaseId } = (await body()) as { action: "take" | "release"; controlLeaseId: string };
    const lease = leases.get(params.id);
    if (lease !== undefined && lease !== controlLeaseId) throw new HttpError("Another viewer uses this desktop", 409);
    if (action === "take") leases.set(params.id, controlLeaseId);
    else leases.delete(params.id);
    return change(params.id, { held: action === "take" });
  });
  registerPost("/api/team-computers/:id/join", () => jsonResponse({ joinUrl: "https://desktop.example/join" }));
  registerPost("/api/team-computers/:id/sleep", ({ params }) => change(params.id, { state: "stopped" }));
  registerPost("/api/team-computers/:id/provision", ({ params }) => {
    setTimeout(() => change(params.id, { state: "running" }), START_MS);
    return change(params.id, { state: "starting", problem: undefined });
  });

  return {
    toggleOtherViewer() {
      const [first] = computers;
      if (!first) return;
      if (first.held) leases.delete(first.id);
      else leases.set(first.id, "another viewer");
      change(first.id, { held: !first.held });
    },
    toggleAccount() {
      isConfigured = !isConfigured;
    },
  };
}
