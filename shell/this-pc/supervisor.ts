import { existsSync, mkdirSync } from "node:fs";
import { hostname } from "node:os";
import { join } from "node:path";
import type { LocalComputerStatus } from "@shared/bridge/local-computer";
import { ignored } from "@shared/errors/ignored";
import type { FromWorker, ToWorker, WorkerAction } from "@shared/this-pc/worker-messages";
import { isRecord } from "@shared/values/is-record";
import { withoutSecrets } from "@shared/values/without-secrets";
import type { PageMessages } from "../host/page-messages";
import type { SystemDesktop } from "../host/system-desktop";
import type { SecretStore } from "../secrets/secret-store";
import type { GlobalShortcuts } from "../shortcuts/global-shortcuts";
import { ActionLog } from "./action-log";
import { ApprovedFolders, realPath } from "./approved-folders";
import type { AskUser } from "./ask-user";
import type { ControlOverlay } from "./control-overlay/control-overlay";
import { changedApps, defaultApps } from "./default-apps";
import { FastMode, type FastModeOptions } from "./fast-mode";
import { KeepAwake } from "./keep-awake";
import { SavedState } from "./saved-state";
import { StopConfirmation } from "./stop-confirmation";
import { endLeftoverProcesses, WorkerProcess } from "./worker-process";

export interface SupervisorOptions {
  readonly dataFolder: string;
  /** The path of the built worker. */
  readonly workerProgram: string;
  readonly driverFolder: string | null;
  readonly bundledBrowsers: string | null;
  readonly extensionFolder: string;
  readonly isPackaged: boolean;
  /** The process id of the app's windows. */
  readonly appProcess?: number | undefined;
  readonly page: Pick<PageMessages, "send" | "hasPage">;
  readonly secrets: Pick<SecretStore, "get" | "set" | "delete" | "names">;
  readonly shortcuts: GlobalShortcuts;
  readonly desktop: Promise<Pick<SystemDesktop, "isOnBattery" | "preventSleep">>;
  readonly router: FastModeOptions["router"];
  /**
   * Resolves to the URLs of the platform's tunnel service and web site. A local platform may use another port than when
   * the computer was paired.
   */
  readonly platform?: () => Promise<{ readonly tunnelUrl: string; readonly webUrl: string }>;
  readonly overlay: ControlOverlay;
  readonly ask: AskUser;
  /** Tells the user which macOS permissions are missing. */
  readonly offerMacPermissions: (granted: Extract<FromWorker, { type: "permissions" }>) => void;
}

/** Different on macOS, where Command+Option+Escape opens the system's Force Quit window. */
export const STOP_SHORTCUT = process.platform === "darwin" ? "Command+Shift+Escape" : "CommandOrControl+Alt+Escape";
/** Restricts the characters of a user id, because it becomes part of a path. */
const USER_ID = /^[\w-]{1,128}$/;

/** The reason with which the page stops the computer at a sign-out. This stop persists across restarts. */
const SIGNED_OUT = "Signed out of Orvane";
const STOPPED_HERE = "Stopped on this computer";
const RESTART_DELAY_MS = 1500;
const BROADCAST_DELAY_MS = 50;

/**
 * Manages the This PC worker, which runs the actions of bots on this computer: starting and restarting it, stopping
 * actions, and the user's settings. Folders are only approved through a dialog of the shell.
 */
export class Supervisor {
  readonly folders: ApprovedFolders;
  readonly fast: FastMode;
  readonly #options: SupervisorOptions;
  readonly #saved: SavedState;
  #actions = new ActionLog();
  readonly #keepAwake: KeepAwake;
  #worker: WorkerProcess | undefined;
  /** Aborted by every call that makes a worker start in progress obsolete. */
  #starting = new AbortController();
  #restart: NodeJS.Timeout | undefined;
  #isShuttingDown = false;
  #connection: LocalComputerStatus["connection"] = "offline";
  #halted: string | undefined;
  #haltedAt: number | undefined;
  /** The id of each thread's latest run, by thread id. Messages that come without a run id continue that run. */
  readonly #runIds = new Map<string, string>();
  readonly #stop = new StopConfirmation(() => this.#handleUnconfirmedStop());
  #chrome: { readonly connected: boolean; readonly version: string | null } = { connected: false, version: null };
  #signIns: LocalComputerStatus["signIns"] = { sites: [], open: false, error: null };
  #releaseShortcut: (() => void) | undefined;
  #broadcast: NodeJS.Timeout | undefined;

  constructor(options: SupervisorOptions) {
    this.#options = options;
    this.#saved = new SavedState(options.dataFolder);
    this.#halted = this.#saved.current.halted;
    this.#keepAwake = new KeepAwake(options.desktop, () => this.broadcast());
    this.folders = new ApprovedFolders(this.#saved, () => {
      this.send({ type: "folders", folders: this.folders.paths });
      this.broadcast();
    });
    this.fast = new FastMode({
      secrets: options.secrets,
      secretName: () => this.#saved.fastSecret,
      router: options.router,
      isEnabled: () => this.#saved.current.fastMode !== false,
      send: (message) => this.send(message),
      onChange: () => this.broadcast(),
      isPackaged: options.isPackaged,
    });
  }

  async start(): Promise<void> {
    const approved = process.env.ORVANEBOT_TEST_APPROVE_FOLDER;
    if (approved && !this.#options.isPackaged) this.#approveForDevelopment(approved);
    await Promise.all([this.#startWorker(), this.#registerShortcut()]);
  }

  async shutdown(): Promise<void> {
    this.#isShuttingDown = true;
    this.#starting.abort();
    clearTimeout(this.#broadcast);
    this.#stop.dispose();
    this.#releaseShortcut?.();
    this.#options.overlay.dispose();
    await Promise.all([this.#setConnection("offline"), this.#endWorker()]);
  }

  status(): LocalComputerStatus {
    const saved = this.#saved.current;
    return {
      ...this.#stop.status,
      keepAwake: { ...this.#keepAwake.status, enabled: saved.keepAwake === true },
      defaults: defaultApps(saved.defaults ?? {}),
      paired: Boolean(saved.tunnelId) && this.#options.secrets.names().includes(this.#saved.tokenSecret()),
      userId: saved.userId,
      deviceId: saved.tunnelId ?? null,
      deviceIdsOfOthers: Object.fromEntries(
        Object.entries(saved.pairingsOfOthers ?? {}).flatMap(([id, { tunnelId }]) =>
          tunnelId ? [[id, tunnelId]] : [],
        ),
      ),
      deviceName: saved.deviceName || nameOfComputer(),
      platform: process.platform,
      connection: this.#connection,
      halted: this.#halted !== undefined,
      haltedAt: this.#haltedAt,
      folders: this.folders.list(),
      stopShortcut: STOP_SHORTCUT,
      stopShortcutRegistered: this.#releaseShortcut !== undefined,
      zoravarControl: this.#controlsDesktop(),
      zoravarSupported: isDesktopSupported(),
      fast: this.fast.status(),
      chrome: { ...this.#chrome, extensionFolder: this.#options.extensionFolder },
      signIns: this.#signIns,
      controlling: this.#options.overlay.isVisible(),
      currentAction: this.#actions.current,
      actions: this.#actions.latest,
    };
  }

  /** Sends the status to the page. Combines changes that occur together. */
  broadcast(): void {
    if (this.#isShuttingDown) return;
    this.#broadcast ??= setTimeout(() => {
      this.#broadcast = undefined;
      this.#options.page.send("local-computer:state", this.status());
    }, BROADCAST_DELAY_MS);
  }

  /** Sends a message to the worker; dropped if none is running. */
  send(message: ToWorker): void {
    this.#worker?.send(message);
  }

  /** Sends a user's request to the worker. Throws if no worker is running, because the request would have no effect. */
  sendRequest(message: ToWorker): void {
    if (!this.#worker) throw new Error("Bots can't use this computer right now. Wait a moment, then try again.");
    this.send(message);
  }

  /** Reconnects the worker. Starts it if it is not running, for example because the keyring was locked before. */
  async reconnect(): Promise<void> {
    if (this.#worker) this.send({ type: "reconnect" });
    else if (!this.#isShuttingDown) await this.#startWorker();
  }

  async pair(pairing: unknown): Promise<void> {
    const given = isRecord(pairing) ? pairing : {};
    const textOrEmpty = (value: unknown) => (typeof value === "string" ? value : "");
    const [tunnelId, token, apiUrl] = [
      textOrEmpty(given.tunnelId),
      textOrEmpty(given.token),
      textOrEmpty(given.apiUrl),
    ];
    const userId = textOrEmpty(given.userId);
    const { secrets } = this.#options;
    const { current } = this.#saved;
    const tokenSecret = this.#saved.tokenSecret(userId);
    const hasNoOwner = current.userId === undefined && current.tunnelId !== undefined;
    const isEarlier =
      given.tunnelId === undefined &&
      (hasNoOwner || Object.hasOwn(current.pairingsOfOthers ?? {}, userId)) &&
      secrets.names().includes(tokenSecret);
    const isNew = /^[\da-f-]{36}$/i.test(tunnelId) && token !== "" && /^https?:\/\//i.test(apiUrl);
    if (!USER_ID.test(userId) || !(isNew || isEarlier)) throw new Error("Invalid pairing");
    if (hasNoOwner && !isNew) {
      this.#saved.switchAccount(userId);
      this.broadcast();
      return; // The worker already uses this pairing.
    }
    if (isNew) await secrets.set(tokenSecret, token);
    if (userId !== current.userId) this.#actions = new ActionLog();
    this.#saved.switchAccount(userId);
    if (isNew) this.#saved.change({ tunnelId, apiUrl, deviceName: textOrEmpty(given.deviceName) || nameOfComputer() });
    this.#starting.abort();
    const replaced = this.#worker;
    this.#worker = undefined;
    replaced?.kill();
    await this.#setConnection("offline");
    await this.#startWorker();
    this.broadcast();
  }

  async unpair(): Promise<void> {
    await this.#options.secrets.delete(this.#saved.tokenSecret());
    const { folders, userId, firstUserId, foldersOfOthers, pairingsOfOthers } = this.#saved.current;
    this.#saved.saveState({ folders, userId, firstUserId, foldersOfOthers, pairingsOfOthers }, { isUrgent: true });
    this.#starting.abort();
    this.#endWorker().catch((error) => console.warn("[local-computer] the worker didn't end:", error));
    await this.#setConnection("offline");
    this.broadcast();
  }

  /** Stops the actions of one thread, or of all threads. */
  halt(reason = STOPPED_HERE, thread?: string): LocalComputerStatus {
    if (thread === undefined) {
      this.#halted = reason;
      this.#haltedAt = Date.now();
      this.#options.overlay.hide();
    }
    if (this.#worker) this.#stop.begin(thread);
    else this.#stop.confirm();
    const isSignOut = thread === undefined && reason === SIGNED_OUT;
    this.send({ type: "halt", reason, ...(thread !== undefined && { thread }), isSignOut });
    this.broadcast();
    // Save last: writing the file can throw, and the bots must have been stopped by then.
    if (isSignOut) this.#saved.change({ halted: reason }, { isUrgent: true });
    return this.status();
  }

  resume(): LocalComputerStatus {
    if (this.#halted === undefined) return this.status();
    if (this.#saved.current.halted !== undefined) this.#saved.change({ halted: undefined }, { isUrgent: true });
    this.#halted = undefined;
    this.#stop.forget();
    this.send({ type: "resume" });
    this.broadcast();
    return this.status();
  }

  /**
   * Lets a stopped thread continue, because its user has sent a message. `runId` identifies the run that the message
   * starts; without it, the message continues the latest run. Stopping a thread only ends the programs of its latest
   * run.
   */
  beginRun(threadId: unknown, runId?: unknown): boolean {
    if (typeof threadId !== "string" || !threadId) return false;
    if (this.#halted === undefined) this.#stop.forget();
    this.broadcast();
    const given = typeof runId === "string" ? runId : "";
    const id = given || this.#runIds.get(threadId) || `run-${Date.now().toString(36)}`;
    this.#runIds.set(threadId, id);
    this.send({ type: "run", threadId, runId: id });
    return true;
  }

  setThreadFolders(folders: unknown): void {
    const lists = Object.entries(isRecord(folders) ? folders : {}).flatMap(([thread, paths]) =>
      Array.isArray(paths) ? [[thread, paths.filter((path) => typeof path === "string")] as const] : [],
    );
    const threadFolders = Object.fromEntries(lists);
    this.#saved.change({ threadFolders });
    this.send({ type: "threads", folders: threadFolders });
  }

  setDefaults(choices: unknown): void {
    const defaults = changedApps(this.#saved.current.defaults ?? {}, choices);
    this.#saved.change({ defaults: { ...defaults } });
    this.send({ type: "defaults", defaults: defaultApps(defaults) });
    this.broadcast();
  }

  async setKeepAwake(isOn: boolean): Promise<void> {
    this.#saved.change({ keepAwake: isOn });
    await this.#updateKeepAwake();
    this.broadcast();
  }

  setDesktopControl(isOn: boolean): void {
    this.#saved.change({ zoravarControl: isOn }, { isUrgent: !isOn });
    this.send({ type: "zoravar", enabled: this.#controlsDesktop() });
    if (!this.#controlsDesktop()) this.#options.overlay.hide();
    this.broadcast();
  }

  async setFastMode(isOn: boolean): Promise<void> {
    this.#saved.change({ fastMode: isOn });
    await this.fast.sendToWorker();
    this.broadcast();
  }

  /** Starts the worker if this computer is paired. */
  async #startWorker(): Promise<void> {
    this.#starting.abort();
    this.#starting = new AbortController();
    const { signal } = this.#starting;
    const token = await this.#options.secrets.get(this.#saved.tokenSecret());
    const platform = await this.#options.platform?.();
    const { tunnelId } = this.#saved.current;
    const apiUrl = platform?.tunnelUrl ?? this.#saved.current.apiUrl;
    if (signal.aborted || this.#worker || !tunnelId || !apiUrl || !token) return;
    const { workerProgram: program, dataFolder } = this.#options;
    if (!existsSync(program)) {
      console.error(`[local-computer] ${program} is missing; "npm start" builds it`);
      return;
    }
    const worker: WorkerProcess = new WorkerProcess({
      program,
      dataFolder,
      receive: (message) => worker === this.#worker && this.#receive(message),
      exited: (code) => worker === this.#worker && this.#workerExited(code),
    });
    this.#worker = worker;
    const saved = this.#saved.current;
    this.send({ type: "zoravar", enabled: this.#controlsDesktop() });
    this.send({ type: "defaults", defaults: defaultApps(saved.defaults ?? {}) });
    this.send({ type: "threads", folders: saved.threadFolders ?? {} });
    await this.fast.sendToWorker();
    const { bundledBrowsers, driverFolder: driverDir, appProcess } = this.#options;
    const { browserRoot } = this.#saved;
    mkdirSync(browserRoot, { recursive: true, mode: 0o700 });
    worker.send({
      ...{ type: "start", tunnelId, token, apiUrl, webUrl: platform?.webUrl, folders: this.folders.paths },
      ...{ profileRoot: dataFolder, browserRoot },
      ...{ bundledBrowsers, driverDir, appProcess, ledgerFile: join(dataFolder, "action-ledger.json") },
    });
    if (this.#halted !== undefined) worker.send({ type: "halt", reason: this.#halted });
  }

  /** Ends the worker and everything that it runs. If it has crashed, ends its remaining processes. */
  async #endWorker(): Promise<void> {
    const worker = this.#worker;
    const hasCrashed = this.#restart !== undefined;
    this.#worker = undefined;
    clearTimeout(this.#restart);
    this.#restart = undefined;
    if (worker) await worker.shutDown();
    else if (hasCrashed) await endLeftoverProcesses({ ...this.#options, program: this.#options.workerProgram });
  }

  #workerExited(code: number | null): void {
    console.warn(`[local-computer] the worker exited with ${code}`);
    this.#worker = undefined;
    void this.#setConnection("offline");
    this.#options.overlay.hide();
    this.#actions.failUnfinished();
    this.#stop.fail();
    this.broadcast();
    if (this.#isShuttingDown || this.#restart || !this.#saved.current.tunnelId) return;
    this.#restart = setTimeout(() => {
      this.#restart = undefined;
      if (this.#worker) return;
      console.info("[local-computer] restarting the worker");
      this.#startWorker().catch((error) => console.error("[local-computer] the worker can't start:", error));
    }, RESTART_DELAY_MS);
  }

  #handleUnconfirmedStop(): void {
    console.warn("[local-computer] the worker did not confirm Stop — terminating it");
    this.#stop.fail();
    this.#worker?.kill();
    this.broadcast();
  }

  #receive(message: FromWorker): void {
    switch (message.type) {
      case "status":
        console.info(`[local-computer] ${message.state}${withDetail(message.detail)}`);
        void this.#setConnection(message.state);
        break;
      case "halted":
        this.#receiveHalted(message);
        break;
      case "action":
        this.#receiveAction(message);
        break;
      case "chrome":
        this.#chrome = { connected: message.connected, version: message.version ?? null };
        break;
      case "sign-in-sites": {
        const sites = message.sites.filter((site) => typeof site === "string");
        this.#signIns = { sites, open: message.open, error: message.error ?? null };
        break;
      }
      default:
        this.#relay(message);
        return;
    }
    this.broadcast();
  }

  /** Handles messages that do not directly change the status. */
  #relay(message: Exclude<FromWorker, { type: "status" | "halted" | "action" | "chrome" | "sign-in-sites" }>): void {
    const { page, overlay, offerMacPermissions } = this.#options;
    switch (message.type) {
      case "focus":
        overlay.frame(message.rect);
        break;
      case "pointer":
        overlay.point(message.x, message.y, message.kind);
        break;
      case "permissions":
        offerMacPermissions(message);
        break;
      case "deliver": {
        const { type: _, ...picture } = message;
        const { requestId } = message;
        if (page.hasPage) page.send("local-computer:deliver", picture);
        else this.send({ type: "delivered", requestId, error: "Orvane Zoravar has no open window" });
        break;
      }
      case "permission-request":
        if (page.hasPage) page.send("local-computer:permission-request", message.request);
        else console.warn(`[local-computer] no window can ask about ${message.request.requestId}`);
        break;
      case "user-tab-request":
        void this.#askForUserTab(message);
        break;
      case "fast-usage":
      case "fast-selftest":
        this.fast.receive(message);
        break;
      case "log":
        console.info(`[local-worker] ${withoutSecrets(message.line)}`);
    }
  }

  async #askForUserTab({ requestId, place }: Extract<FromWorker, { type: "user-tab-request" }>): Promise<void> {
    const detail = `It starts with your open tab (now: ${place}) and can open other pages. Sites see it as you, with your sign-ins.`;
    const decision = await this.#options
      .ask("Let a bot work in your own browser?", detail)
      .catch(ignored("without a window, the user cannot allow it", "deny"));
    this.send({ type: "userTabDecision", requestId, isAllowed: decision === "allow" });
  }

  #receiveAction(action: WorkerAction): void {
    const { method, phase, target = "", error } = action;
    if (method.startsWith("zoravar.")) {
      if (phase === "started") this.#options.overlay.begin();
      else this.#options.overlay.end();
    }
    console.info(`[local-computer] ${phase} ${method} ${withoutSecrets(target)}${withDetail(error)}`);
    this.#actions.add(action);
  }

  #receiveHalted(message: Extract<FromWorker, { type: "halted" }>): void {
    this.#stop.receive(message);
    const { scope, halted, thread = "", survivors, killed, releasedInputs } = message;
    const left = `${survivors.length} still running`;
    let event = `thread ${thread.slice(0, 8)} stopped (${left})`;
    if (scope === "device") event = halted ? `halted (${killed.length} ended, ${left})` : "resumed";
    console.info(`[local-computer] ${event}${releasedInputs ? "" : " — inputs may still be held"}`);
  }

  async #setConnection(state: LocalComputerStatus["connection"]): Promise<void> {
    this.#connection = state;
    await this.#updateKeepAwake();
  }

  #updateKeepAwake(): Promise<void> {
    const isEnabled = this.#saved.current.keepAwake === true && !this.#isShuttingDown;
    return this.#keepAwake.update({ isEnabled, isConnected: this.#connection === "connected" });
  }

  #controlsDesktop(): boolean {
    return isDesktopSupported() && this.#saved.current.zoravarControl !== false;
  }

  async #registerShortcut(): Promise<void> {
    const stop = () => void this.halt("Stopped with the keyboard shortcut on this computer");
    try {
      const release = await this.#options.shortcuts.register(STOP_SHORTCUT, stop);
      if (!release) console.warn(`[local-computer] Stop shortcut ${STOP_SHORTCUT} is taken by another app`);
      if (this.#isShuttingDown) release?.();
      else this.#releaseShortcut = release;
    } catch (error) {
      console.warn("[local-computer] Stop shortcut unavailable:", error);
    }
    this.broadcast();
  }

  #approveForDevelopment(folder: string): void {
    try {
      this.folders.approve(realPath(folder));
      console.info(`[local-computer] dev: pre-approved ${folder}`);
    } catch (error) {
      console.warn("[local-computer] dev folder not approved:", error);
    }
  }
}

function isDesktopSupported(): boolean {
  return process.platform === "win32" || process.platform === "darwin";
}

function nameOfComputer(): string {
  return hostname() || "This PC";
}

function withDetail(detail: string | undefined): string {
  return detail ? ` — ${withoutSecrets(detail)}` : "";
}
