import type { OrganizationBranding } from "./branding";

/** The state of a desktop that an organisation manages. */
export interface ManagedZoravarState {
  readonly status: "signed-out" | "connecting" | "connected" | "reauth-required" | "unavailable";
  readonly message?: string;
  /** The enrolment that the user still has to confirm, by entering the code at the URL. */
  readonly enrollment?: { readonly userCode: string; readonly verificationUri: string; readonly expiresAt: number };
  readonly organization?: { readonly id: string; readonly name: string };
  readonly email?: string;
  readonly deviceId?: string;
  /** When the connection to the organisation expires, in milliseconds since the epoch. */
  readonly expiresAt?: number;
  /** The model providers that the organisation offers. */
  readonly providers?: readonly {
    readonly id: string;
    readonly configured: boolean;
    readonly models: readonly string[];
  }[];
  readonly cloudBackups?: boolean;
  readonly branding?: OrganizationBranding;
}

/** The bridge's `organization` namespace, which only a managed desktop has. */
export interface ManagedZoravarBridge {
  readonly settingsOpened?: () => Promise<boolean>;
  readonly state: () => Promise<ManagedZoravarState>;
  readonly begin: (input: { readonly portalOrigin: string }) => Promise<ManagedZoravarState>;
  readonly cancelEnrollment: () => Promise<ManagedZoravarState>;
  readonly refresh: () => Promise<ManagedZoravarState>;
  readonly disconnect: () => Promise<ManagedZoravarState>;
  readonly onState: (listener: (state: ManagedZoravarState) => void) => () => void;
}
