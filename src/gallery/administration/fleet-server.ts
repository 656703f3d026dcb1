import { HttpError, jsonResponse } from "@/orvane/backend/router/responses";
import { registerDelete, registerGet, registerPost } from "@/orvane/backend/router/router";
import type { ScriptedState } from "../server/scripted-state";

const DOMAIN = "bots.example.com";

interface Workspace {
  readonly slug: string;
  readonly status: string;
  readonly live?: string;
  readonly usage?: object;
}

/** Simulates a server that hosts the workspaces of several clients. */
export class FleetServer {
  #workspaces: readonly Workspace[] = [
    { slug: "acme", status: "running", live: "active", usage: { costUsd: 41.2, billableUsd: 52, turns: 1204 } },
    { slug: "harbour-school", status: "suspended", live: "inactive", usage: { costUsd: 0, turns: 0 } },
    { slug: "northwind", status: "error", live: "failed" },
  ];

  constructor(state: ScriptedState) {
    const { edition } = state.config;
    state.config = {
      ...state.config,
      edition: { ...edition, features: [...edition.features, "admin"] },
      fleet: { available: true },
    };
    this.#registerRoutes();
  }

  #changeWorkspace(slug: string, changes: Partial<Workspace>): void {
    if (!this.#workspaces.some((workspace) => workspace.slug === slug)) throw new HttpError("No such workspace", 404);
    this.#workspaces = this.#workspaces.map((other) => (other.slug === slug ? { ...other, ...changes } : other));
  }

  #registerRoutes(): void {
    const logResponse = (...log: string[]) => jsonResponse({ log });
    registerGet("/api/fleet", () =>
      jsonResponse({
        domain: DOMAIN,
        workspaces: this.#workspaces.map((workspace) => ({ ...workspace, host: `${workspace.slug}.${DOMAIN}` })),
      }),
    );
    registerPost("/api/fleet/workspaces", async ({ body }) => {
      const { slug, admins, members } = await body();
      const name = String(slug);
      if (this.#workspaces.some((workspace) => workspace.slug === name)) {
        throw new HttpError(`There is already a workspace named ${name}.`, 409);
      }
      this.#workspaces = [
        ...this.#workspaces,
        { slug: name, status: "running", live: "active", usage: { costUsd: 0 } },
      ];
      return logResponse(
        `created account ${name}`,
        `started service ${name}`,
        `allowed sign-in: ${[admins, members].flat().join(", ")}`,
        `https://${name}.${DOMAIN} is up`,
      );
    });
    registerPost("/api/fleet/workspaces/:slug/users", async ({ params, body }) => {
      const { action, email, chatOnly } = await body();
      const rights = chatOnly ? " (chat and approvals only)" : "";
      return logResponse(`${params.slug}: ${action === "add" ? "added" : "removed"} ${email}${rights}`);
    });
    registerPost("/api/fleet/workspaces/:slug/:action", ({ params: { slug, action } }) => {
      const isSuspension = action === "suspend";
      this.#changeWorkspace(slug, isSuspension ? { status: "suspended" } : { status: "running", live: "active" });
      return logResponse(`${isSuspension ? "stopped" : "started"} service ${slug}`);
    });
    registerDelete("/api/fleet/workspaces/:slug", async ({ params: { slug }, body }) => {
      const { keepData } = await body();
      if (keepData) this.#changeWorkspace(slug, { status: "retained", live: "inactive" });
      else this.#workspaces = this.#workspaces.filter((workspace) => workspace.slug !== slug);
      return logResponse(
        `stopped service ${slug}`,
        `removed address ${slug}.${DOMAIN}`,
        keepData ? "kept the data folder" : "deleted the data folder",
      );
    });
    registerPost("/api/fleet/upgrade", () => jsonResponse({}));
  }
}
