import type { Bot } from "@/lib/records/bot";
import { emitFrame } from "@/orvane/backend/events/page-events";
import { HttpError, jsonResponse } from "@/orvane/backend/router/responses";
import { registerGet, registerPost } from "@/orvane/backend/router/router";
import { SAMPLE_ENGINE, type ScriptedState } from "../server/scripted-state";
import { DrawnScreen } from "./drawn-screen";

/** How many status requests a started VM needs until its desktop is ready. */
const CHECKS_TO_START = 2;

interface FakeVm {
  readonly screen: DrawnScreen;
  /** The number of status requests until the desktop is ready; undefined while the VM does not exist. */
  checksLeft?: number;
}

/** The right to control a bot's computer. The panel sends no lease id, so this server uses a fixed one for it. */
interface Lease {
  holder?: string;
  helpReason: string | null;
}

/** Simulates the computers of the gallery's bots: Local VMs, control leases, and the desktop of a remote host. */
export class ComputerServer {
  /** Whether VMs never finish starting. */
  neverStarts = false;
  readonly #vms = new Map<string, FakeVm>();
  readonly #leases = new Map<string, Lease>();
  readonly #state: ScriptedState;

  constructor(state: ScriptedState) {
    this.#state = state;
    state.instances = [
      { ...SAMPLE_ENGINE, capabilities: { computerMcp: true, browserMcp: true } },
      { ...SAMPLE_ENGINE, instanceId: "box", driverKind: "boxAgent", displayName: "Box agent" },
    ];
    this.#registerVmRoutes();
    this.#registerControlRoutes();
    this.#registerRemoteRoutes();
  }

  changeBot(index: number, fields: Partial<Bot>): void {
    const bot = this.#state.bots[index];
    if (!bot) return;
    const changed = { ...bot, ...fields };
    this.#state.bots = this.#state.bots.map((other) => (other === bot ? changed : other));
    emitFrame({ kind: "bot", bot: changed });
  }

  /** Starts or ends a turn of the bot's only thread. */
  toggleBusy(index: number): void {
    const bot = this.#state.bots[index];
    if (!bot) return;
    const progress = bot.busy
      ? ({ busy: false, activity: "idle" } as const)
      : ({ busy: true, activity: "working" } as const);
    this.changeBot(index, { ...progress, tasks: bot.tasks.map((task) => ({ ...task, ...progress })) });
  }

  requestHelp(botId: string, helpReason: string): void {
    const lease = this.#leaseOf(botId);
    lease.helpReason = helpReason;
    emitFrame({ kind: "computer-control", botId, held: lease.holder !== undefined, helpReason });
  }

  /** Gives the control of the bot's computer to another user. */
  holdElsewhere(botId: string): void {
    const lease = this.#leaseOf(botId);
    lease.holder = "elsewhere";
    emitFrame({ kind: "computer-control", botId, held: true, helpReason: lease.helpReason });
  }

  /** Makes the VM ready immediately. */
  startVm(botId: string): void {
    this.#vm(botId).checksLeft = 0;
  }

  #vm(botId: string): FakeVm {
    const known = this.#vms.get(botId);
    if (known) return known;
    const name = this.#state.bots.find(({ id }) => id === botId)?.name ?? botId;
    const vm: FakeVm = { screen: new DrawnScreen(`${name}'s VM`, 1280, 800) };
    this.#vms.set(botId, vm);
    return vm;
  }

  #leaseOf(botId: string): Lease {
    const lease = this.#leases.get(botId) ?? { helpReason: null };
    this.#leases.set(botId, lease);
    return lease;
  }

  #vmStatus(botId: string): object {
    const { checksLeft } = this.#vm(botId);
    const isCreated = checksLeft !== undefined;
    const ready = checksLeft === 0;
    return {
      mode: "per-bot",
      max_instances: 2,
      image: "orvane-desktop:1",
      create_supported: true,
      container: isCreated ? "running" : "missing",
      imageMatches: true,
      managed: true,
      network: "loopback",
      security: "hardened",
      persistence: "durable",
      zoravarReady: ready,
      ready,
      ...(ready && { viewer_url: `${location.origin}/vm-viewer/${botId}` }),
      problem: isCreated ? "The desktop is still starting" : "The Local VM has not been created",
    };
  }

  #registerVmRoutes(): void {
    registerGet("/api/bots/:id/local-computer", ({ params }) => {
      const vm = this.#vm(params.id);
      if (vm.checksLeft && !this.neverStarts) vm.checksLeft--;
      return jsonResponse(this.#vmStatus(params.id));
    });
    registerPost("/api/bots/:id/local-computer/run", ({ params }) => {
      this.#vm(params.id).checksLeft = CHECKS_TO_START;
      return jsonResponse(this.#vmStatus(params.id));
    });
    registerPost("/api/bots/:id/local-computer/remove", ({ params }) => {
      this.#vms.delete(params.id);
      return jsonResponse({ ok: true });
    });
    registerPost("/api/bots/:id/local-computer/screenshot", ({ params }) => {
      const { screen, checksLeft } = this.#vm(params.id);
      if (checksLeft !== 0) throw new HttpError("The Local VM has no desktop yet", 409);
      return jsonResponse({ image: screen.dataUrl() });
    });
    registerPost("/api/local-computer/interrupt", () => jsonResponse({ ok: true }));
  }

  #registerControlRoutes(): void {
    const controlResponse = (botId: string, lease: string) => {
      const { holder, helpReason } = this.#leaseOf(botId);
      return jsonResponse({ held: holder !== undefined, owned: holder === lease, helpReason });
    };
    registerGet("/api/bots/:id/computer/control", ({ params }) => controlResponse(params.id, "panel"));
    registerPost("/api/bots/:id/computer/control", async ({ params, body }) => {
      const { action, controlLeaseId } = await body();
      const own = typeof controlLeaseId === "string" ? controlLeaseId : "panel";
      const lease = this.#leaseOf(params.id);
      if (action === "take") lease.holder ??= own;
      if (action === "release" && lease.holder === own) lease.holder = undefined;
      if (action !== "release") lease.helpReason = null;
      return controlResponse(params.id, own);
    });
    registerPost("/api/bots/:id/computer/viewer-close", () => jsonResponse({ ok: true }));
  }

  #registerRemoteRoutes(): void {
    const desktop = new DrawnScreen("Cloud desktop", 1280, 720);
    registerGet("/api/bots/:id/computer", () =>
      jsonResponse({ configured: true, surface: "vm", ready: true, box: { state: "running" }, teamComputer: null }),
    );
    registerPost("/api/bots/:id/computer/provision", () => jsonResponse({ ready: true }));
    registerPost("/api/bots/:id/computer/screenshot", () => {
      const [, png] = desktop.dataUrl("image/png").split(",");
      return jsonResponse({ png, format: "png" });
    });
    registerPost("/api/bots/:id/computer/join", ({ params }) => jsonResponse({ joinUrl: `/vps-viewer/${params.id}` }));
    registerGet("/api/bots/:id/workspace", () => jsonResponse({ path: "/workspace", status: "running", entries: [] }));
    registerGet("/api/bots/:id/workspace/status", () => jsonResponse({ status: "running" }));
  }
}
