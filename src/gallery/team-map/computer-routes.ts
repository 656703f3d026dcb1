import { HttpError, jsonResponse } from "@/orvane/backend/router/responses";
import { registerGet, registerPatch, registerPost } from "@/orvane/backend/router/router";
import type { TeamComputer } from "@/team-map/computers/team-computer";

const START_MS = 1500;

let computers: readonly TeamComputer[] = [];
/** The lease of the viewer who uses a computer's desktop. */
const leases = new Map<string, unknown>();
/** The computers by the id of the request that created them. */
const creations = new Map<unknown, string>();
let losesNextCreation = false;

/** Makes the next creation succeed without its response reaching the page. */
export function loseNextCreation(): void {
  losesNextCreation = true;
}

/** A service with two computers: one that works for a team, and one that sleeps and has none. */
export function registerTeamComputerRoutes(team: string): void {
  computers = [
    { id: "studio", name: "Studio desktop", state: "ready", section: team, held: false },
    { id: "research", name: "Research desktop", state: "stopped", section: null, held: false },
  ];
  registerGet("/api/team-computers", () => jsonResponse({ computers, configured: true }));
  registerPost("/api/team-computers", async ({ body }) => {
    const { name, requestId } = await body();
    const id = creations.get(requestId) ?? crypto.randomUUID();
    if (!creations.has(requestId)) {
      creations.set(requestId, id);
      computers = [...computers, { id, name: String(name), state: "provisioning", section: null, held: false }];
      becomeReady(id);
    }
    if (losesNextCreation) {
      losesNextCreation = false;
      throw new HttpError("The connection to Box was lost.", 502);
    }
    return jsonResponse({ computer: requireComputer(id) }, 201);
  });
  registerPatch("/api/team-computers/:id", async ({ params, body }) => {
    const { section } = await body();
    return jsonResponse({ computer: change(params.id, { section: section === null ? null : String(section) }) });
  });
  registerPost("/api/team-computers/:id/provision", ({ params }) => {
    const computer = change(params.id, { state: "starting" });
    becomeReady(params.id);
    return jsonResponse({ computer });
  });
  registerPost("/api/team-computers/:id/sleep", ({ params }) =>
    jsonResponse({ computer: change(params.id, { state: "stopped" }) }),
  );
  registerPost("/api/team-computers/:id/control", async ({ params, body }) => {
    const { action, controlLeaseId } = await body();
    const holder = leases.get(params.id);
    if (holder !== undefined && holder !== controlLeaseId)
      throw new HttpError("Another viewer uses this desktop.", 409);
    if (action === "take") leases.set(params.id, controlLeaseId);
    else leases.delete(params.id);
    return jsonResponse({ computer: change(params.id, { held: leases.has(params.id) }) });
  });
  registerPost("/api/team-computers/:id/join", ({ params }) =>
    jsonResponse({ joinUrl: `https://desktop.example/${requireComputer(params.id).id}` }),
  );
}

function becomeReady(id: string): void {
  setTimeout(() => change(id, { state: "ready" }), START_MS);
}

function change(id: string, changes: Partial<TeamComputer>): TeamComputer {
  const changed = { ...requireComputer(id), ...changes };
  computers = computers.map((computer) => (computer.id === id ? changed : computer));
  return changed;
}

function requireComputer(id: string): TeamComputer {
  const computer = computers.find((candidate) => candidate.id === id);
  if (!computer) throw new HttpError("No such computer", 404);
  return computer;
}
