import type { ManagedZoravarBridge, ManagedZoravarState } from "@shared/organization/managed-desktop";
import { desktopBridge } from "@/lib/bridge/bridge";

const DAY_MS = 86_400_000;

/** The simulated duration of the sign-in in the browser. */
const SIGN_IN_MS = 6000;

const SIGNED_OUT: ManagedZoravarState = { status: "signed-out" };

/** Simulates the shell of a desktop that belongs to an organisation, because the real shell does not support that. */
export class ScriptedOrganization implements ManagedZoravarBridge {
  #state = SIGNED_OUT;
  #signIn: ReturnType<typeof setTimeout> | undefined;
  readonly #listeners = new Set<(state: ManagedZoravarState) => void>();

  /** Installs the bridge, unless a test has already provided one. */
  installBridge(): void {
    const bridge = desktopBridge();
    if (!bridge?.organization) globalThis.vyr = { ...bridge, organization: this };
  }

  /** Changes the state of the connection, without an action of the page. */
  pushStatus(status: "connected" | "reauth-required" | "unavailable"): void {
    this.#setState(enrolledState(status));
    for (const listener of this.#listeners) listener(this.#state);
  }

  readonly state = async () => this.#state;
  readonly refresh = async () => this.#state;

  readonly begin = async () => {
    this.#setState({
      status: "connecting",
      enrollment: {
        userCode: "WDJB-MJHT",
        verificationUri: "https://admin.example.com/device",
        expiresAt: Date.now() + 10 * 60_000,
      },
    });
    this.#signIn = setTimeout(() => this.pushStatus("connected"), SIGN_IN_MS);
    return this.#state;
  };

  readonly cancelEnrollment = async () => this.#setState(SIGNED_OUT);
  readonly disconnect = async () => this.#setState(SIGNED_OUT);

  readonly onState = (listener: (state: ManagedZoravarState) => void) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  #setState(state: ManagedZoravarState): ManagedZoravarState {
    clearTimeout(this.#signIn);
    this.#state = state;
    return state;
  }
}

function enrolledState(status: ManagedZoravarState["status"]): ManagedZoravarState {
  return {
    status,
    organization: { id: "acme", name: "Acme" },
    email: "mara@example.com",
    expiresAt: Date.now() + 30 * DAY_MS,
    providers: [
      { id: "anthropic", configured: true, models: ["large", "small"] },
      { id: "openai", configured: false, models: [] },
    ],
  };
}
