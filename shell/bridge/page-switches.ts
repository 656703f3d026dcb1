/** What a page may do with the bridge. The app itself switches on only `hasCode`. */
export interface PageSwitches {
  /** Whether the `code` namespace exists. */
  readonly hasCode: boolean;
  /** The origin of the local workspace. A page of another origin gets only the remote-safe members. */
  readonly localOrigin?: string;
  /**
   * Whether an organisation manages this desktop. If so, the bridge has the namespaces `organization` and
   * `companyBackups`.
   */
  readonly isCompanyDesktop?: boolean;
  /** Whether the window shows the workspace of another computer. */
  readonly isRemoteClient?: boolean;
}

const CODE_AVAILABLE = "--orvane-code-available=";
const LOCAL_ORIGIN = "--vym-local-origin=";

/**
 * The bridge members that a page of another origin may use. None of them captures the screen or gives access to this
 * computer's files, secrets, sign-ins or programs.
 */
export const REMOTE_SAFE = [
  "platform",
  "getCapabilities",
  "onCapabilitiesChanged",
  "applySkin",
  "setUnreadCount",
  "permStatus",
  "workspaces",
] as const;

/** Parses the switches from a page's command line. */
export function parsePageSwitches(commandLine: readonly string[]): PageSwitches {
  const localOrigin = commandLine.find((argument) => argument.startsWith(LOCAL_ORIGIN))?.slice(LOCAL_ORIGIN.length);
  return {
    hasCode: commandLine.includes(`${CODE_AVAILABLE}1`),
    ...(localOrigin !== undefined && { localOrigin }),
    isCompanyDesktop: commandLine.includes("--vym-company-desktop=1"),
    isRemoteClient: commandLine.includes("--opennibbbot-remote-client"),
  };
}
