import { HttpError, jsonResponse } from "@/orvane/backend/router/responses";
import { registerGet, registerPost } from "@/orvane/backend/router/router";
import type { ScriptedState } from "../server/scripted-state";

interface CloudBox {
  readonly boxId: string;
  readonly name: string;
  readonly state: string;
  readonly inUse?: boolean;
  readonly orphaned?: boolean;
  readonly ownerName?: string;
  /** How many more responses list the computer in its old state, before it is shown as asleep or deleted. */
  readonly answersLeft?: number;
  readonly nextState?: "archived" | "gone";
}

/** How many responses list an outdated state after a change. */
const LAG = 2;

/** Simulates the hosting service and the user's own server. The service lists changes of its computers with a delay. */
export class HostedComputersServer {
  #boxes: readonly CloudBox[];
  #vpsComputers: readonly { readonly name: string; readonly [field: string]: unknown }[];
  #isConnected = true;

  constructor({ bots }: ScriptedState) {
    const names = bots.map(({ name }) => name);
    this.#boxes = [
      { boxId: "box/1", name: "orvane-desk-1", state: "running", inUse: true, ownerName: names[0] },
      { boxId: "box/2", name: "orvane-desk-2", state: "idle", ownerName: names[1] },
      { boxId: "box/3", name: "orvane-desk-3", state: "provisioning", ownerName: names[2] },
      { boxId: "box/4", name: "orvane-desk-4", state: "running", orphaned: true },
    ];
    this.#vpsComputers = [
      { name: "orvane-desk-4a1b9C0D3E2F", state: "running", ownerName: names[1] },
      { name: "orvane-desk-00ff12ab34cd", state: "exited", orphaned: true },
    ];
    this.#registerRoutes();
  }

  toggleConnection(): void {
    this.#isConnected = !this.#isConnected;
  }

  #statusResponse(): object {
    if (!this.#isConnected) return { configured: false };
    const instances = this.#boxes.map(({ answersLeft, nextState, ...box }) => box);
    this.#boxes = this.#boxes.flatMap((box) => {
      const { answersLeft, nextState } = box;
      if (!nextState) return [box];
      if (answersLeft) return [{ ...box, answersLeft: answersLeft - 1 }];
      return nextState === "gone" ? [] : [{ ...box, state: nextState, nextState: undefined }];
    });
    return { configured: true, available: true, instances };
  }

  #registerRoutes(): void {
    registerGet("/api/computers/boxes", () => jsonResponse(this.#statusResponse()));
    registerPost("/api/computers/boxes/:id/:action", async ({ params, body }) => {
      const box = this.#boxes.find(({ boxId }) => boxId === params.id);
      if (!box) throw new HttpError("No such computer", 404);
      const isDeletion = params.action === "delete";
      if (isDeletion && (await body()).confirmName !== box.name) throw new HttpError("The name does not match");
      const changed: CloudBox = { ...box, answersLeft: LAG, nextState: isDeletion ? "gone" : "archived" };
      this.#boxes = this.#boxes.map((other) => (other === box ? changed : other));
      return jsonResponse({ ok: true, pending: isDeletion });
    });
    registerGet("/api/computers/vps", () =>
      jsonResponse({ configured: true, available: true, sshAlias: "home-server", instances: this.#vpsComputers }),
    );
    registerPost("/api/computers/vps/:name/remove", async ({ params, body }) => {
      if ((await body()).confirmName !== params.name) throw new HttpError("The name does not match");
      this.#vpsComputers = this.#vpsComputers.filter(({ name }) => name !== params.name);
      return jsonResponse({ ok: true });
    });
  }
}
