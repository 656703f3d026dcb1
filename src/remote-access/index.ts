export { PhonePairingFlow } from "./pairing/phone-pairing-flow";
export { usePhonePairing } from "./pairing/use-phone-pairing";
export { RemoteAccessSection } from "./remote-access-section";
export { WorkspacesSection } from "./workspaces/workspaces-section";
