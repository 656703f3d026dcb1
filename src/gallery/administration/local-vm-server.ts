import { HttpError, jsonResponse } from "@/orvane/backend/router/responses";
import { registerGet, registerPatch, registerPost } from "@/orvane/backend/router/router";
import type { ScriptedState } from "../server/scripted-state";

interface BotVm {
  readonly botId: string;
  readonly name: string;
  readonly managed: boolean;
  readonly inUse: boolean;
  readonly ready: boolean;
  readonly container: string;
  readonly destination: string;
  readonly problem?: string;
}

/** Simulates this computer's container runtime, which is not installed at first. */
export class LocalVmServer {
  #runtime: string | undefined;
  #isEngineRunning = false;
  #hasImage = false;
  #container: "missing" | "stopped" | "running" = "missing";
  #isOutdated = false;
  /** How many more status requests a started desktop needs until it is ready. */
  #checksToStart = 0;
  #vms: readonly BotVm[];
  readonly #state: ScriptedState;

  constructor(state: ScriptedState) {
    this.#state = state;
    const [first, second, third] = state.bots;
    const vm = { managed: true, inUse: false, ready: true, container: "running", destination: "vm" };
    this.#vms = [
      { ...vm, botId: first?.id ?? "", name: first?.name ?? "", inUse: true },
      { ...vm, botId: second?.id ?? "", name: second?.name ?? "", container: "stopped", destination: "cloud" },
      { ...vm, botId: third?.id ?? "", name: third?.name ?? "", managed: false },
    ];
    this.#registerRoutes();
  }

  installRuntime(name: string): void {
    this.#runtime = name;
  }

  startEngine(): void {
    this.#isEngineRunning = this.#runtime !== undefined;
  }

  /** Marks the VM as outdated, as happens when a new release of the app requires another image. */
  outdateVm(): void {
    this.#isOutdated = true;
  }

  #status(): object {
    const { mode, maxInstances } = this.#state.config.localVm;
    const isRunning = this.#container === "running";
    const ready = isRunning && this.#checksToStart === 0 && !this.#isOutdated;
    return {
      mode,
      max_instances: maxInstances,
      platform: "linux",
      runtime: this.#runtime,
      daemonUp: this.#isEngineRunning,
      image: this.#hasImage,
      ready,
      container: this.#container,
      imageMatches: !this.#isOutdated,
      managed: true,
      network: "loopback",
      security: "hardened",
      persistence: "durable",
      problem: this.#explainProblem(),
      commands: {
        install: "sudo apt install podman",
        ...(this.#runtime && { runtimeStart: `systemctl --user start ${this.#runtime}.socket` }),
        pull: "podman pull registry.example.com/cua/desktop:1",
        ...(this.#hasImage && { run: "podman run --name orvane-vm --memory 4g --cpus 2 orvane/desktop:1" }),
      },
      ...(ready && { viewer_url: "http://127.0.0.1:6901/?autoconnect=1" }),
      ...(this.#container !== "missing" && { workspace_path: "/home/mara/.local/share/orvane/vm" }),
      ...(this.#hasImage && { image_ref: "orvane/desktop:1", base_image_ref: "registry.example.com/cua/desktop:1" }),
    };
  }

  #explainProblem(): string {
    if (!this.#runtime) return "No container runtime is installed";
    if (!this.#isEngineRunning) return "The container runtime is not running";
    if (this.#isOutdated) return "This VM uses an older image";
    if (this.#container === "stopped") return "The Local VM is stopped";
    return this.#container === "running" ? "The desktop is still starting" : "The Local VM has not been created";
  }

  #runAction(action: string | undefined): void {
    if (!this.#isEngineRunning) throw new HttpError("The container runtime is not running", 409);
    if (action === "pull") this.#hasImage = true;
    if (action === "remove") this.#container = "missing";
    if (action === "stop") this.#container = "stopped";
    if (action === "run") this.#isOutdated = false;
    if (action === "run" || action === "start") {
      this.#container = "running";
      this.#checksToStart = 2;
    }
  }

  #registerRoutes(): void {
    registerGet("/api/local-computer", () => {
      if (this.#checksToStart > 0) this.#checksToStart--;
      return jsonResponse(this.#status());
    });
    registerGet("/api/local-computer/instances", () =>
      jsonResponse({
        instances: this.#vms,
        maxInstances: this.#state.config.localVm.maxInstances,
        available: this.#isEngineRunning,
        problem: this.#explainProblem(),
      }),
    );
    registerPost("/api/local-computer/:action", ({ params }) => {
      this.#runAction(params.action);
      return jsonResponse(this.#status());
    });
    registerPost("/api/bots/:id/local-computer/remove", ({ params }) => {
      this.#vms = this.#vms.filter(({ botId }) => botId !== params.id);
      return jsonResponse({ ok: true });
    });
    registerPatch("/api/config", async ({ body }) => {
      this.#state.config = { ...this.#state.config, ...(await body()) };
      return jsonResponse(this.#state.config);
    });
  }
}
