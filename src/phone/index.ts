export { PhoneOfflineBanner } from "./phone-offline-banner";
