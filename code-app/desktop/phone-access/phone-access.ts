import { randomBytes } from "node:crypto";
import { rm } from "node:fs/promises";
import { hostname } from "node:os";
import { join } from "node:path";
import type { CodePage, CodeRuntime } from "@shared/code/desktop-modules";
import { formatIdePairingLink } from "@shared/code-remote/pairing-link";
import { IDE_REMOTE_VERSION } from "@shared/code-remote/sealed-file";
import { ignored } from "@shared/errors/ignored";
import { tryParseJson } from "@shared/values/try-parse-json";
import { z } from "zod";
import { resolveHavrelHome } from "../../daemon/control";
import { allowFolder, registerTunnel } from "./connect-tunnel";
import { PHONE_ACCESS_CHANGED, type PhoneAccessState, type PhoneConnection } from "./phone-access-state";
import { PhoneSession } from "./phone-session";

const settingsSchema = z.object({
  userId: z.string(),
  isOn: z.boolean(),
  sharedChats: z.array(z.string()),
  /** The pairing; missing until phone access is first turned on. `psk` is the key in the pairing code. */
  pairing: z.object({ tunnelId: z.string(), token: z.string(), psk: z.string() }).optional(),
});

type Settings = z.infer<typeof settingsSchema>;

const NOT_SIGNED_IN: Settings = { userId: "", isOn: false, sharedChats: [] };

/**
 * Lets the user's phone follow and control the chats for which Remote Control is on. The settings contain the key of
 * the pairing code, so they are kept in the shell's encrypted store. Signing out deletes them.
 */
class PhoneAccess {
  readonly #runtime: CodeRuntime;
  readonly #folder = join(resolveHavrelHome(), "phone-access");
  /** The only folder that the phone can access. */
  readonly #root = join(this.#folder, "files");
  /** The pages that have read the state. They are notified of changes. */
  readonly #pages = new Map<number, CodePage>();
  /** The settings of the signed-in user; loaded on first use. */
  #settings: Settings | undefined;
  #session: PhoneSession | undefined;
  #connection: PhoneConnection = "connecting";
  #queue: Promise<unknown> = Promise.resolve();

  constructor(runtime: CodeRuntime) {
    this.#runtime = runtime;
  }

  readState(page: CodePage): Promise<PhoneAccessState> {
    this.#pages.set(page.id, page);
    return this.#runInOrder(async () => this.#stateOf(await this.#load()));
  }

  /** Starts phone access again if it was on when the app last quit. Resolves to whether it is on. */
  resume(): Promise<boolean> {
    return this.#runInOrder(async () => {
      const settings = await this.#load();
      if (settings.isOn && !this.#session) await this.#start(settings);
      return settings.isOn;
    });
  }

  setEnabled(isOn: boolean): Promise<void> {
    return this.#runInOrder(() => (isOn ? this.#turnOn() : this.#turnOff()));
  }

  /** Turns Remote Control on or off for a chat. Turning it on also opens the chat on the phone. */
  setChatShared(agentId: string, isShared: boolean): Promise<void> {
    return this.#runInOrder(async () => {
      const settings = await this.#load();
      const others = settings.sharedChats.filter((id) => id !== agentId);
      const sharedChats = isShared ? [...others, agentId] : others;
      await this.#save({ ...settings, sharedChats });
      this.#session?.setSharedChats(sharedChats, isShared ? agentId : undefined);
    });
  }

  createPairingLink(): Promise<string> {
    return this.#runInOrder(async () => {
      const { tunnelId, psk } = requirePairing(await this.#load());
      const api = new URL(await this.#runtime.apiUrl()).origin;
      return formatIdePairingLink({ v: IDE_REMOTE_VERSION, tunnelId, psk, root: this.#root, name: hostname(), api });
    });
  }

  /**
   * Creates a new pairing code. Phones that were paired with the old one lose access. One of them may be lost, and
   * somebody may have switched chats to "Never ask" with it, so this mode ends, too, if a phone has chosen it.
   */
  renewCode(): Promise<void> {
    return this.#runInOrder(async () => {
      const settings = await this.#load();
      const pairing = { ...requirePairing(settings), psk: newKey() };
      await this.#save({ ...settings, pairing }); // Save first: if that fails, the old code continues to work.
      await this.#stop();
      if (settings.isOn) await this.#start({ ...settings, pairing });
      await this.#session?.restoreModes();
    });
  }

  signOut(): Promise<void> {
    return this.#runInOrder(async () => {
      await this.#stop();
      await this.#runtime.phoneAccess.delete();
      this.#settings = undefined;
      this.#notifyPages(NOT_SIGNED_IN);
      await rm(this.#folder, { recursive: true, force: true });
    });
  }

  async #turnOn(): Promise<void> {
    const settings = await this.#load();
    const known = this.#connection === "rejected" ? undefined : settings.pairing;
    await this.#stop();
    const tunnel = await registerTunnel(this.#runtime, { name: hostname(), known });
    const pairing = { ...tunnel, psk: settings.pairing?.psk ?? newKey() };
    await this.#save({ ...settings, pairing }); // Save now, so that a retry does not register a second tunnel.
    await allowFolder(this.#runtime, tunnel.tunnelId, this.#root);
    await this.#save({ ...settings, isOn: true, pairing });
    await this.#start({ ...settings, isOn: true, pairing });
  }

  async #turnOff(): Promise<void> {
    const settings = await this.#load();
    await this.#stop();
    await this.#save({ ...settings, isOn: false });
  }

  async #start(settings: Settings): Promise<void> {
    const { psk, ...tunnel } = requirePairing(settings);
    this.#session = await PhoneSession.start({
      ...tunnel,
      psk,
      root: this.#root,
      ledger: join(this.#folder, "commands"),
      apiUrl: await this.#runtime.apiUrl(),
      onConnection: (connection) => {
        this.#connection = connection;
        if (this.#settings) this.#notifyPages(this.#settings);
      },
    });
    this.#session.setSharedChats(settings.sharedChats);
  }

  /** Stops phone access and deletes all files that the phone could read. */
  async #stop(): Promise<void> {
    await this.#session?.stop();
    this.#session = undefined;
    await rm(this.#root, { recursive: true, force: true });
  }

  async #load(): Promise<Settings> {
    if (this.#settings) return this.#settings;
    const userId = (await this.#runtime.session())?.user.id;
    if (!userId) return NOT_SIGNED_IN;
    const stored = settingsSchema.safeParse(tryParseJson((await this.#runtime.phoneAccess.read()) ?? "")).data;
    this.#settings = stored?.userId === userId ? stored : { ...NOT_SIGNED_IN, userId };
    return this.#settings;
  }

  async #save(settings: Settings): Promise<void> {
    if (!settings.userId) throw new Error("You are not signed in to Orvane.");
    await this.#runtime.phoneAccess.write(JSON.stringify(settings));
    this.#settings = settings;
    this.#notifyPages(settings);
  }

  #notifyPages(settings: Settings): void {
    for (const page of this.#pages.values()) page.send(PHONE_ACCESS_CHANGED, this.#stateOf(settings));
  }

  #stateOf({ isOn, sharedChats }: Settings): PhoneAccessState {
    return { isOn, sharedChats, connection: this.#connection };
  }

  /** Runs changes one at a time, so that a sign-out also ends phone access that is still being turned on. */
  #runInOrder<Result>(change: () => Promise<Result>): Promise<Result> {
    const done = this.#queue.then(change, change);
    this.#queue = done.catch(ignored("the caller gets the error through `done`"));
    return done;
  }
}

let access: PhoneAccess | undefined;

export function register(runtime: CodeRuntime): void {
  const own = new PhoneAccess(runtime);
  access = own;
  const { handle } = runtime;
  handle("orvane:phone-access:read", (page) => own.readState(page));
  handle("orvane:phone-access:turn", (_page, isOn) => own.setEnabled(isOn === true));
  handle("orvane:phone-access:share", (_page, agentId, isShared) =>
    own.setChatShared(String(agentId), isShared === true),
  );
  handle("orvane:phone-access:link", () => own.createPairingLink());
  handle("orvane:phone-access:renew-code", () => own.renewCode());
}

export async function resumePhoneAccess(): Promise<boolean> {
  return (await access?.resume()) ?? false;
}

export async function endPhoneAccess(): Promise<void> {
  await access?.signOut();
}

function requirePairing({ pairing }: Settings): NonNullable<Settings["pairing"]> {
  if (!pairing) throw new Error("Turn on phone access first.");
  return pairing;
}

function newKey(): string {
  return randomBytes(32).toString("base64url");
}
