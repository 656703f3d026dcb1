import { PHONE_ACCESS_CHANGED, type PhoneAccessState } from "../../desktop/phone-access/phone-access-state";
import { host } from "./host";
import { runAction, updatePageState } from "./store";

/** Loads the state of phone access and subscribes to its changes. */
export async function followPhoneAccess(): Promise<void> {
  host.on<PhoneAccessState>(PHONE_ACCESS_CHANGED, (phoneAccess) => updatePageState({ phoneAccess }));
  const read = async () =>
    updatePageState({ phoneAccess: await host.invoke<PhoneAccessState>("orvane:phone-access:read") });
  await runAction(read, "read phone access");
}

export async function turnPhoneAccess(isOn: boolean): Promise<void> {
  await host.invoke("orvane:phone-access:turn", isOn);
}

export async function shareChat(agentId: string, isShared: boolean): Promise<void> {
  await host.invoke("orvane:phone-access:share", agentId, isShared);
}

/**
 * Returns the pairing link. Call this only to display or copy it, because everybody who has the link can control the
 * shared chats.
 */
export function pairingLink(): Promise<string> {
  return host.invoke("orvane:phone-access:link");
}

export async function renewPairingCode(): Promise<void> {
  await host.invoke("orvane:phone-access:renew-code");
}
