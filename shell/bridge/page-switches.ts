/** What a page may do with the bridge. The app itself switches on only `hasCode`. */
export interface PageSwitches {
  /** Whether the `code` namespace exists. */
  readonly hasCode: boolean;
  /** The origin of the local workspace. A page of another origin gets only the remote-safe members. */
  readonly localOrigin?: string;
  /** An organisation manages this desktop: the page gets `organization` and `companyBackups`. */
  readonly isCompanyDesktop?: boolean;
  /** The window shows another computer's workspace. */
  readonly isRemoteClient?: boolean;
}

const CODE_AVAILABLE = "--orvane-code-available=";
const LOCAL_ORIGIN = "--vym-local-origin=";

/** The members that neither capture the screen, nor reach this computer's files, secrets, sign-ins or programs. */
export const REMOTE_SAFE = [
  "platform",
  "getCapabilities",
  "onCapabilitiesChanged",
  "applySkin",
  "setUnreadCount",
  "permStatus",
  "workspaces",
] as const;

/** Reads the switches of a page's command line. */
export function parsePageSwitches(commandLine: readonly string[]): PageSwitches {
  const localOrigin = commandLine.find((argument) => argument.startsWith(LOCAL_ORIGIN))?.slice(LOCAL_ORIGIN.length);
  return {
    hasCode: commandLine.includes(`${CODE_AVAILABLE}1`),
    ...(localOrigin !== undefined && { localOrigin }),
    isCompanyDesktop: commandLine.includes("--vym-company-desktop=1"),
    isRemoteClient: commandLine.includes("--opennibbbot-remote-client"),
  };
}
