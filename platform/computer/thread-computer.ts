import { setTimeout as wait } from "node:timers/promises";
import { reasonOf } from "@shared/errors/reason";
import { openModelGateway } from "../model-gateway/gateway";
import type { Computer, ComputerHooks, ComputerState, RunOptions, RunResult } from "./computer";
import { type FolderFiles, filesIn } from "./files/folder-files";
import { type Environment, type Machine, SHELL } from "./machine/machine";
import { type Program, startProgram } from "./programs/program";
import type { Terminal } from "./programs/terminal";

const WORKSPACE = "/workspace";
/** The path of the only program that needs the model gateway. It describes screenshots of the user's own computer. */
const GATEWAY_CLIENT = "/workspace/.orvane/see.py";
const MIN_IDLE_CHECK_MS = 1000;
/**
 * The maximum interval between idle checks. The end of a long task does not restart the timer, so this also limits how
 * late the computer then falls asleep.
 */
const MAX_IDLE_CHECK_MS = 60_000;
const MAX_ENDED_COMMANDS = 50;

export interface ComputerSettings {
  readonly id: string;
  readonly ownerId: string;
  readonly projectId: string | undefined;
  /** The host folder that holds the computer's top-level folders. */
  readonly folder: string;
  readonly startMachine: (folder: string) => Promise<Machine>;
  readonly timing: () => Timing;
  readonly hooks: ComputerHooks;
}

/** Durations in milliseconds. */
export interface Timing {
  /** Minimum duration of a wake. */
  readonly wake: number;
  /** Idle time after which the computer falls asleep. */
  readonly idle: number;
}

export interface BackgroundCommand {
  readonly text: string;
  readonly program: Program;
}

/** The state of a running computer; discarded when it falls asleep. */
export interface RunningState {
  readonly machine: Machine;
  /** Keyed by program id, oldest first. Only the most recent finished commands are retained. */
  readonly commands: Map<string, BackgroundCommand>;
  readonly terminals: Map<string, Terminal>;
  /** Runtime responses that are still streaming. */
  readonly connections: Set<{ destroy(): void }>;
  /** The environment variables with the model gateway's address; set once a program has needed it. */
  gateway?: Promise<Environment>;
}

/** A computer's lifecycle: waking starts a machine for its programs, and sleeping stops it with all its processes. */
export class ThreadComputer implements Computer {
  readonly id: string;
  readonly ownerId: string;
  readonly projectId: string | undefined;
  readonly files: FolderFiles;
  readonly hooks: ComputerHooks;
  readonly #settings: ComputerSettings;
  #awake: RunningState | undefined;
  #waking: Promise<void> | undefined;
  #ending: Promise<void> | undefined;
  /** Set by an explicit `sleep`: only an explicit `wake` restarts the computer then, not a command. */
  #isStopped = false;
  #inUse = 0;
  #lastUse = 0;
  #idleTimer: NodeJS.Timeout | undefined;

  constructor(settings: ComputerSettings) {
    this.id = settings.id;
    this.ownerId = settings.ownerId;
    this.projectId = settings.projectId;
    this.files = filesIn(settings.folder);
    this.hooks = settings.hooks;
    this.#settings = settings;
  }

  get state(): ComputerState {
    if (this.#awake) return "running";
    return this.#waking && !this.#isStopped ? "waking" : "asleep";
  }

  /** Undefined unless the computer is running. */
  get awake(): RunningState | undefined {
    return this.#awake;
  }

  async wake(): Promise<void> {
    this.#isStopped = false;
    if (this.#awake) return this.resetIdleTimeout();
    this.#waking ??= this.#start().finally(() => {
      this.#waking = undefined;
    });
    return this.#waking;
  }

  async sleep(): Promise<void> {
    this.#isStopped = true;
    await this.#end();
  }

  /** Ends all programs. Unlike after `sleep`, the next command starts the computer again. */
  async endPrograms(): Promise<void> {
    await this.#end();
  }

  run(
    text: string,
    { folder = WORKSPACE, signal, onOutput, onEnd, inBackground, environment }: RunOptions = {},
  ): Promise<RunResult> {
    return this.keepAwake(async () => {
      const awake = await this.#requireAwake();
      const { machine, commands } = awake;
      if (await this.files.exists(GATEWAY_CLIENT)) {
        awake.gateway ??= openModelGateway(machine).catch((error) => {
          console.warn(`[computer] Programs can't reach the models: ${reasonOf(error)}`);
          awake.gateway = undefined; // Lets the next command retry.
          return {};
        });
      }
      const variables = { ...(await awake.gateway), ...environment };
      if (signal?.aborted) return { exitCode: null, output: "" };
      const program = startProgram(machine, [SHELL, "-c", text], folder, onOutput, variables);
      if (inBackground) {
        commands.set(program.id, { text, program });
        evictOldest(commands);
        void program.ended.then(() => onEnd?.(program.end?.exitCode ?? null));
        return { exitCode: null, output: "" };
      }
      let stopping: Promise<void> | undefined;
      const stop = () => {
        stopping = program.stop();
      };
      signal?.addEventListener("abort", stop, { once: true });
      await program.ended;
      signal?.removeEventListener("abort", stop);
      await stopping;
      return { exitCode: program.end?.exitCode ?? null, output: program.output.text };
    });
  }

  /** Runs `work` and keeps the computer from idling out meanwhile. */
  async keepAwake<Result>(work: () => Promise<Result>): Promise<Result> {
    this.#inUse += 1;
    try {
      return await work();
    } finally {
      this.#inUse -= 1;
      this.resetIdleTimeout();
    }
  }

  resetIdleTimeout(): void {
    this.#lastUse = Date.now();
  }

  /**
   * Schedules the next idle check, which puts the computer to sleep if its idle time is over. Call this again when
   * `timing` has changed.
   */
  watchIdleTime(checkInMs = MIN_IDLE_CHECK_MS): void {
    clearTimeout(this.#idleTimer);
    if (!this.#awake) return;
    this.#idleTimer = setTimeout(() => {
      const { idle } = this.#settings.timing();
      const left = this.#inUse > 0 ? idle : this.#lastUse + idle - Date.now();
      if (left < 0) void this.#end();
      else this.watchIdleTime(Math.min(Math.max(left, MIN_IDLE_CHECK_MS), MAX_IDLE_CHECK_MS));
    }, checkInMs).unref();
  }

  async #requireAwake(): Promise<RunningState> {
    if (!this.#awake && !this.#isStopped) await this.wake();
    if (this.#awake) return this.#awake;
    throw new Error("The computer is asleep");
  }

  async #start(): Promise<void> {
    const { folder, startMachine, timing } = this.#settings;
    await this.#ending;
    const startedAt = Date.now();
    // Read the duration repeatedly, because a test ends the delay by clearing the fault.
    while (Date.now() - startedAt < timing().wake) await wait(20);
    await this.files.clearStagedUploads();
    const started = await startMachine(folder);
    const machine: Machine = {
      ...started,
      launch: (program, inside, environment) => started.launch(program, inside, environment, this.hooks.secrets(this)),
    };
    if (this.#isStopped) {
      await machine.stop();
      if (this.#isStopped) throw new Error("The computer was put to sleep again");
      return this.#start();
    }
    const awake: RunningState = { machine, commands: new Map(), terminals: new Map(), connections: new Set() };
    this.#awake = awake;
    this.resetIdleTimeout();
    this.watchIdleTime();
    machine.ended.then(() => {
      if (this.#awake === awake) this.#end();
    });
  }

  async #end(): Promise<void> {
    const awake = this.#awake;
    this.#awake = undefined;
    clearTimeout(this.#idleTimer);
    if (awake) {
      for (const connection of awake.connections) connection.destroy();
      this.#ending = awake.machine.stop();
    }
    await this.#ending;
  }
}

function evictOldest(commands: Map<string, BackgroundCommand>): void {
  const ended = [...commands.keys()].filter((id) => commands.get(id)?.program.end);
  for (const id of ended.slice(0, -MAX_ENDED_COMMANDS)) commands.delete(id);
}
