import { type ToolCall, ToolError } from "../tools/tool";
import { type DesktopContext, DesktopSession } from "./desktop-session";
import type { Driver } from "./driver";

/** How long a thread has exclusive use of the screen after its last action. */
const TURN_MS = 30_000;

/** `start` resolves to the driver. It is called again when the driver has ended. */
export interface DesktopOptions {
  readonly start: (ended: () => void) => Promise<Driver>;
  readonly platform?: string;
}

/** Gives threads access to the desktop, one at a time. Starts the driver on first use. */
export class DesktopSessions {
  readonly #context: DesktopContext;
  readonly #start: DesktopOptions["start"];
  readonly #isMac: boolean;
  readonly #sessions = new Map<string, DesktopSession>();
  #driver: Promise<Driver> | undefined;
  #hasReportedPermissions = false;
  #turn: { readonly thread: string; readonly until: number } | undefined;

  constructor(context: DesktopContext, { start, platform = process.platform }: DesktopOptions) {
    this.#context = context;
    this.#start = start;
    this.#isMac = platform === "darwin";
  }

  /** Gives a thread exclusive use of the screen. Throws a `ToolError` while another thread has it. */
  async open({ thread, signal }: ToolCall, allowsBrowser: boolean): Promise<DesktopSession> {
    this.#takeTurn(thread);
    const driver = await this.#openDriver();
    signal.throwIfAborted();
    const session = this.#sessions.get(thread) ?? new DesktopSession(driver, this.#context, this.#isMac);
    this.#sessions.set(thread, session);
    session.mayUseBrowser ||= allowsBrowser;
    return session;
  }

  /** Discards the desktop session of a thread, or of all threads, and releases the screen. */
  forget(thread?: string): void {
    if (thread === undefined) this.#sessions.clear();
    else this.#sessions.delete(thread);
    if (thread === undefined || this.#turn?.thread === thread) this.#turn = undefined;
  }

  /** Releases all keys and mouse buttons. Resolves to false if that may have failed. */
  async releaseInputs(): Promise<boolean> {
    if (!this.#driver) return true;
    return (await this.#driver).request("release", {}).then(
      () => true,
      () => false,
    );
  }

  close(): void {
    void this.#driver?.then((driver) => driver.close());
  }

  #takeTurn(thread: string): void {
    const now = Date.now();
    if (this.#turn && this.#turn.thread !== thread && this.#turn.until > now) {
      const advice = "Wait half a minute and try again, or tell the user.";
      throw new ToolError("BUSY", `This waits for desktop control: another thread uses the screen. ${advice}`);
    }
    this.#turn = { thread, until: now + TURN_MS };
  }

  async #openDriver(): Promise<Driver> {
    this.#driver ??= this.#start(() => {
      this.#driver = undefined;
      this.#hasReportedPermissions = false;
      this.#sessions.clear();
    });
    try {
      const driver = await this.#driver;
      if (this.#isMac && !this.#hasReportedPermissions) {
        this.#hasReportedPermissions = true;
        this.#context.send({ type: "permissions", ...(await driver.request("permissions", { asks: false })) });
      }
      return driver;
    } catch (error) {
      this.#driver = undefined;
      throw error;
    }
  }
}
