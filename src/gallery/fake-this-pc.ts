import type { LocalComputerBridge, LocalComputerStatus } from "@shared/bridge/local-computer";

type Invoked =
  "status" | "onState" | "setZoravarControl" | "setKeepAwake" | "setDefaults" | "checkFolder" | "listFiles";
type SignIns = "signInOpen" | "signInClear" | "signInRefresh";
type FastMode = "setFastKey" | "setFastEnabled" | "testFast";

const FILES = ["README.md", "notes/april.md", "notes/march.md", "src/budget.ts", "src/invoice.ts"];

const UNPAIRED: LocalComputerStatus = {
  paired: false,
  deviceId: null,
  deviceName: "Mara's laptop",
  platform: "linux",
  connection: "offline",
  halted: false,
  survivors: [],
  folders: [],
  stopShortcut: "CommandOrControl+Alt+Escape",
  stopShortcutRegistered: true,
  stopping: false,
  stopConfirmed: null,
  inputsReleased: true,
  zoravarControl: false,
  zoravarSupported: true,
  keepAwake: { enabled: false, active: false, onBattery: false },
  defaults: {
    browser: "firefox",
    editor: "code",
    terminal: null,
    options: {
      browser: [
        { id: "chromium", name: "Chromium" },
        { id: "firefox", name: "Firefox" },
      ],
      editor: [{ id: "code", name: "Code" }],
      terminal: [],
    },
  },
  fast: {
    configured: false,
    enabled: false,
    usage: { runs: 0, steps: 0, decisions: 0, cost: 0, seconds: 0, last: null },
  },
  chrome: { connected: false, version: null, extensionFolder: "/opt/orvane/extension" },
  signIns: { sites: [], open: false, error: null },
  controlling: false,
  currentAction: null,
  actions: [],
};

/** Simulates the desktop shell's part of This PC, which is not available in a browser tab. */
export class FakeThisPc implements Pick<LocalComputerBridge, Invoked | SignIns | FastMode | "showChromeExtension"> {
  #status = UNPAIRED;
  readonly #listeners = new Set<(status: LocalComputerStatus) => void>();

  changeStatus(fields: Partial<LocalComputerStatus>): LocalComputerStatus {
    this.#status = { ...this.#status, ...fields };
    for (const listener of this.#listeners) listener(this.#status);
    return this.#status;
  }

  status = async () => this.#status;
  onState = (listener: (status: LocalComputerStatus) => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };
  setZoravarControl = async (zoravarControl: boolean) => this.changeStatus({ zoravarControl });
  setKeepAwake = async (enabled: boolean) =>
    this.changeStatus({ keepAwake: { enabled, active: enabled && this.#status.paired, onBattery: false } });
  setDefaults = async (choices: object) => this.changeStatus({ defaults: { ...this.#status.defaults, ...choices } });
  checkFolder = async (path: string) => ({ path, exists: true, approved: true });
  listFiles = async (folders: readonly string[]) =>
    folders.flatMap((root) => FILES.map((rel) => ({ path: `${root}/${rel}`, rel, root })));

  showChromeExtension = async () => this.#status.chrome.extensionFolder;
  signInRefresh = async () => this.#status;
  signInClear = async () => this.changeStatus({ signIns: { sites: [], open: false, error: null } });
  signInOpen = async () => this.changeStatus({ signIns: { ...this.#status.signIns, open: true } });

  setFastKey = async (key: string | null) => {
    if (key?.includes("unsaved")) throw new Error("The key could not be encrypted on this computer.");
    return this.changeStatus({ fast: { ...this.#status.fast, configured: key !== null } });
  };
  setFastEnabled = async (enabled: boolean) => this.changeStatus({ fast: { ...this.#status.fast, enabled } });
  /** A key that contains "rejected" or "timeout" fails the test, as it does with the local platform's model router. */
  testFast = async (key = "") => {
    if (key.includes("rejected")) return { ok: false, error: "OpenRouter rejected this key." };
    if (key.includes("timeout")) return { ok: false, error: "OpenRouter did not answer in time." };
    return { ok: true, ms: 240, model: "sample", cost: 0.0002 };
  };
}
