export { PhonePairingFlow } from "./pairing/phone-pairing-flow";
export { usePhonePairing } from "./pairing/use-phone-pairing";
