import type {
  CompanionAccountBridge,
  CompanionAccountState,
  CompanionBridge,
  CompanionState,
  PairedDevice,
} from "@shared/bridge/remote-access";
import { PAIRING_TOKEN_PREFIX } from "@shared/bridge/remote-access";
import { base64UrlEncode } from "@shared/code-remote/bytes";
import { Observable } from "@/lib/observable/observable";
import type { ScriptedCalls } from "./scripted-calls";

const PORT = 8810;
const LAN_ADDRESS = "192.168.1.24";
const BONJOUR_HOST = "maras-laptop.local";
const TAILNET_NAME = "maras-laptop.tail4f2c.ts.net";
const SECURE_URL = "https://maras-laptop.remote.example";

const PAIRING_MS = 2 * 60_000;
const MAILED_CODE_MS = 10 * 60_000;
/** The simulated time until the account has created the computer's secure address. */
const PROVISIONING_MS = 2000;

let publicKey: Promise<string> | undefined;

interface Pairing {
  readonly token: string;
  readonly code: string;
  readonly expiresAt: number;
}

interface World {
  /** The code in the account's latest email. */
  readonly mailedCode?: string;
  readonly hasTailscale: boolean;
  /** Whether the secure address is available. False simulates that it never becomes ready or was lost. */
  readonly hasSecureAddress: boolean;
}

/** Simulates the desktop shell's pairing with other devices, and the account through which they reach this computer. */
export class ScriptedCompanion {
  /** The simulated state outside the page. */
  readonly world = new Observable<World>({ hasTailscale: false, hasSecureAddress: true });
  readonly companion: CompanionBridge;
  readonly companionAccount: CompanionAccountBridge;

  #enabled = false;
  #keepAwake = false;
  #devices: readonly PairedDevice[] = [];
  #pairing: Pairing | null = null;
  #mail: { readonly email: string; readonly code: string; readonly expiresAt: number } | undefined;
  #account: { readonly email: string; readonly readyAt: number } | undefined;

  constructor(calls: ScriptedCalls) {
    const change = <Parameters extends readonly unknown[]>(
      channel: string,
      run: (...parameters: Parameters) => void,
    ) => {
      return (...parameters: Parameters) =>
        calls.runChange(`companion:${channel}`, () => {
          run(...parameters);
          return this.#state();
        });
    };
    this.companion = {
      state: () => calls.runRead("companion:state", () => this.#state()),
      start: change("start", () => {
        this.#enabled = true;
      }),
      stop: change("stop", () => {
        this.#enabled = false;
        this.#pairing = null;
      }),
      refreshTailscale: change("refresh-tailscale", () => {}),
      keepAwake: change("keep-awake", (enabled: boolean) => {
        this.#keepAwake = enabled;
      }),
      pairing: change("pairing", (open: boolean, expectedToken?: string) => {
        if (open) this.replaceCode();
        else if (this.#pairing?.token === expectedToken) this.#pairing = null;
      }),
      cloudZoravar: change("cloud-zoravar", (deviceId: string, cloudZoravarAccess: boolean) => {
        this.#devices = this.#devices.map((device) =>
          device.id === deviceId ? { ...device, cloudZoravarAccess } : device,
        );
      }),
      revoke: change("revoke", (deviceId: string) => {
        this.#devices = this.#devices.filter(({ id }) => id !== deviceId);
      }),
    };

    const changeAccount = <Parameters extends readonly unknown[]>(
      channel: string,
      run: (...parameters: Parameters) => void,
    ) => {
      return (...parameters: Parameters) =>
        calls.runChange(`companion-account:${channel}`, () => {
          run(...parameters);
          return this.#accountState();
        });
    };
    this.companionAccount = {
      state: () => calls.runRead("companion-account:state", () => this.#accountState()),
      requestCode: changeAccount("request-code", (email: string) => {
        const code = randomDigits(8);
        this.#mail = { email, code, expiresAt: Date.now() + MAILED_CODE_MS };
        this.world.change({ mailedCode: code });
      }),
      verifyCode: changeAccount("verify-code", (email: string, code: string) => {
        if (this.#mail?.email !== email || this.#mail.code !== code) throw new Error("That code is not valid.");
        if (Date.now() >= this.#mail.expiresAt) throw new Error("That code expired.");
        this.signIn(email);
      }),
      retry: changeAccount("retry", () => {
        this.world.change({ hasSecureAddress: true });
        if (this.#account) this.signIn(this.#account.email);
      }),
      signOut: changeAccount("sign-out", () => {
        this.#account = undefined;
      }),
    };
  }

  get openPairing(): Pairing | null {
    if (this.#pairing && Date.now() >= this.#pairing.expiresAt) this.#pairing = null;
    return this.#pairing;
  }

  signIn(email: string): void {
    this.#mail = undefined;
    this.#account = { email, readyAt: Date.now() + PROVISIONING_MS };
    this.world.change({ mailedCode: undefined });
  }

  /** Simulates another device that scans the code, which is then used up. */
  pairDevice(name: string): void {
    if (!this.openPairing) return;
    this.#pairing = null;
    const device = { id: crypto.randomUUID(), name, lastSeenAt: Date.now(), cloudZoravarAccess: false };
    this.#devices = [...this.#devices, device];
  }

  /** Starts a new pairing. Invalidates the previous code. */
  replaceCode(): void {
    const token = PAIRING_TOKEN_PREFIX + base64UrlEncode(crypto.getRandomValues(new Uint8Array(32)));
    this.#pairing = { token, code: randomDigits(6), expiresAt: Date.now() + PAIRING_MS };
  }

  expireCode(): void {
    this.#pairing = null;
  }

  async #state(): Promise<CompanionState> {
    publicKey ??= createPublicKey();
    const secretPublicKey = await publicKey;
    const { hasTailscale } = this.world.get();
    const endpoints = [
      { url: `http://${LAN_ADDRESS}:${PORT}`, kind: "lan", priority: 200 },
      { url: `http://${BONJOUR_HOST}:${PORT}`, kind: "bonjour", priority: 300 },
    ];
    if (hasTailscale) endpoints.push({ url: `http://${TAILNET_NAME}:${PORT}`, kind: "tailnet", priority: 100 });
    if (this.#hasSecureRoute()) endpoints.push({ url: SECURE_URL, kind: "hosted", priority: 0 });
    return {
      enabled: this.#enabled,
      error: null,
      port: PORT,
      keepAwake: this.#keepAwake,
      endpoints: this.#enabled ? endpoints : [],
      tailnetName: hasTailscale ? TAILNET_NAME : "",
      tailscale: hasTailscale ? "100.101.12.7" : "",
      hosts: [LAN_ADDRESS, BONJOUR_HOST, ...(hasTailscale ? [TAILNET_NAME] : [])],
      lan: LAN_ADDRESS,
      addresses: [LAN_ADDRESS, "10.0.0.4"],
      discovery: { advertising: this.#enabled, name: "Mara’s laptop" },
      pairing: this.openPairing,
      secretPublicKey,
      devices: [...this.#devices],
    };
  }

  #hasSecureRoute(): boolean {
    return this.#account !== undefined && Date.now() >= this.#account.readyAt && this.world.get().hasSecureAddress;
  }

  #accountState(): CompanionAccountState {
    if (!this.#account) return { available: true, status: "signed-out" };
    return { available: true, status: this.#hasSecureRoute() ? "ready" : "connecting", email: this.#account.email };
  }
}

function randomDigits(count: number): string {
  const [number = 0] = crypto.getRandomValues(new Uint32Array(1));
  return String(number % 10 ** count).padStart(count, "0");
}

async function createPublicKey(): Promise<string> {
  const { publicKey } = await crypto.subtle.generateKey({ name: "ECDSA", namedCurve: "P-256" }, false, ["sign"]);
  return base64UrlEncode(new Uint8Array(await crypto.subtle.exportKey("raw", publicKey)));
}
