/** "rejected": the platform no longer knows this computer; turning phone access off and on connects it anew. */
export type PhoneConnection = "connecting" | "connected" | "offline" | "rejected" | "replaced";

/** What the code page shows of phone access. */
export interface PhoneAccessState {
  readonly isOn: boolean;
  readonly connection: PhoneConnection;
  /** The ids of the chats with Remote Control. */
  readonly sharedChats: readonly string[];
}

export const PHONE_ACCESS_CHANGED = "orvane:phone-access:changed";
