import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { showError } from "@/lib/notices/notices";
import { Observable } from "@/lib/observable/observable";
import type { TeamComputer } from "./team-computer";

export interface TeamComputersState {
  /** Missing until the first load has succeeded. */
  readonly list?: TeamComputerList;
  readonly isLoading: boolean;
  readonly loadError: string;
  readonly actionError: string;
  /** The id of the computer that an action runs on, or `CREATION`. All controls wait for it. */
  readonly running?: string;
  /** The computer whose desktop this viewer has taken from the bots. */
  readonly controlledId?: string;
  /** The URL of the desktop that this viewer has taken. */
  readonly desktopUrl?: string;
  readonly newName: string;
  readonly isFormOpen: boolean;
}

interface TeamComputerList {
  readonly computers: readonly TeamComputer[];
  /** Whether the account that pays for cloud computers is connected. */
  readonly configured: boolean;
  readonly problem?: string;
}

export const CREATION = "create";

const LOAD_TIMEOUT_MS = 30_000;

/** The cloud computers of all teams, and the user's actions on them. One action runs at a time. */
export class TeamComputers extends Observable<TeamComputersState> {
  readonly #controlLeaseId = crypto.randomUUID();
  /**
   * The id of the request that creates a computer. A retry sends the same id, so that the service does not create a
   * second one.
   */
  #creationId = crypto.randomUUID();
  #load: AbortController | undefined;
  #isFollowed = false;
  #isShown = false;

  constructor() {
    super({ isLoading: false, loadError: "", actionError: "", newName: "", isFormOpen: false });
  }

  /** Loads the list. Returns the function that hands a taken desktop back to the bots and cancels loading. */
  follow(): () => void {
    this.#isFollowed = true;
    void this.reload();
    const leave = () => this.#leaveDesktop();
    window.addEventListener("pagehide", leave);
    return () => {
      window.removeEventListener("pagehide", leave);
      this.#isFollowed = false;
      this.#load?.abort();
      leave();
    };
  }

  /**
   * Call when the panel opens: it then shows errors itself, which otherwise appear as notices. Returns the function to
   * call when it closes.
   */
  markPanelOpen(): () => void {
    this.#isShown = true;
    return () => {
      this.#isShown = false;
    };
  }

  /** Replaces the list. A newer reload or an action cancels this one. */
  async reload(): Promise<void> {
    this.#load?.abort();
    const load = new AbortController();
    this.#load = load;
    this.change({ isLoading: true });
    let result: Partial<TeamComputersState>;
    try {
      const response = await fetchLocalApi<Partial<TeamComputerList>>("/api/team-computers", {
        signal: load.signal,
        timeoutMs: LOAD_TIMEOUT_MS,
      });
      const { computers = [], configured = false, problem } = response;
      result = { list: { computers, configured, problem }, loadError: "" };
    } catch (error) {
      result = { loadError: reasonOf(error) };
    }
    if (!load.signal.aborted) this.change({ ...result, isLoading: false });
  }

  /** Reloads the list for a poll, unless a load or an action is in progress. */
  refresh(): void {
    const { isLoading, running } = this.get();
    if (!isLoading && running === undefined) void this.reload();
  }

  async createComputer(): Promise<void> {
    const name = this.get().newName.trim();
    if (name === "" || !this.get().list?.configured) return;
    await this.#runAction(CREATION, async () => {
      const json = { name, requestId: this.#creationId, acknowledgeCost: true };
      await fetchLocalApi("/api/team-computers", { method: "POST", json });
      this.#creationId = crypto.randomUUID();
      this.change({ newName: "", isFormOpen: false });
    });
  }

  assignToTeam(id: string, section: string | null): Promise<void> {
    this.change({ desktopUrl: undefined });
    const json = { section, acknowledgeSharedAccess: true };
    return this.#runAction(id, () => fetchLocalApi(pathOf(id), { method: "PATCH", json }));
  }

  provision(id: string): Promise<void> {
    return this.#runAction(id, () => postToComputer(id, "provision", { acknowledgeCost: true }));
  }

  putToSleep(id: string): Promise<void> {
    return this.#runAction(id, () => postToComputer(id, "sleep", {}));
  }

  /** Takes the desktop from the bots, and asks for the address at which the user can open it. */
  openDesktop(id: string): Promise<void> {
    return this.#runAction(id, async () => {
      if (this.get().controlledId !== id) await this.#releaseDesktop();
      await this.#requestControl(id, "take");
      this.change({ controlledId: id, desktopUrl: undefined });
      if (!this.#isFollowed) return this.#leaveDesktop();
      const { joinUrl } = await postToComputer<{ readonly joinUrl?: unknown }>(id, "join", {});
      if (typeof joinUrl === "string" && joinUrl.startsWith("https://")) this.change({ desktopUrl: joinUrl });
    });
  }

  returnDesktopToBots(id: string): Promise<void> {
    return this.#runAction(id, () => this.#releaseDesktop());
  }

  async #releaseDesktop(): Promise<void> {
    const { controlledId } = this.get();
    if (controlledId === undefined) return;
    await this.#requestControl(controlledId, "release");
    this.change({ controlledId: undefined, desktopUrl: undefined });
  }

  /** Releases the desktop with a request that continues even if the page closes. */
  #leaveDesktop(): void {
    const { controlledId } = this.get();
    if (controlledId === undefined) return;
    this.change({ controlledId: undefined, desktopUrl: undefined });
    this.#requestControl(controlledId, "release", { keepalive: true }).catch(ignored("the lease ends by itself"));
  }

  #requestControl(id: string, action: "take" | "release", options?: RequestInit): Promise<unknown> {
    return postToComputer(id, "control", { action, controlLeaseId: this.#controlLeaseId }, options);
  }

  #titleOf(key: string): string {
    const { list, newName } = this.get();
    const name = key === CREATION ? newName : list?.computers.find(({ id }) => id === key)?.name;
    return name?.trim() || "Team computers";
  }

  async #runAction(key: string, work: () => Promise<unknown>): Promise<void> {
    if (this.get().running !== undefined) return;
    this.#load?.abort();
    this.change({ running: key, actionError: "" });
    try {
      await work();
    } catch (error) {
      if (this.#isShown) this.change({ actionError: reasonOf(error) });
      else {
        const action = { label: translate("common.tryAgain"), run: () => void this.#runAction(key, work) };
        showError(error, { title: this.#titleOf(key), action, shownMs: Number.POSITIVE_INFINITY });
      }
    }
    this.change({ running: undefined });
    if (this.#isFollowed) await this.reload();
  }
}

function pathOf(id: string): string {
  return `/api/team-computers/${encodeURIComponent(id)}`;
}

function postToComputer<Result>(id: string, action: string, json: object, options?: RequestInit): Promise<Result> {
  return fetchLocalApi<Result>(`${pathOf(id)}/${action}`, { method: "POST", json, ...options });
}
