/**
 * The state of the connection. "rejected" means that the platform no longer knows this computer; the user can turn
 * phone access off and on to connect again.
 */
export type PhoneConnection = "connecting" | "connected" | "offline" | "rejected" | "replaced";

export interface PhoneAccessState {
  readonly isOn: boolean;
  readonly connection: PhoneConnection;
  /** The ids of the chats for which Remote Control is on. */
  readonly sharedChats: readonly string[];
}

export const PHONE_ACCESS_CHANGED = "orvane:phone-access:changed";
