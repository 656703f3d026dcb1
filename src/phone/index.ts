export { PhoneOfflineBanner } from "./PhoneOfflineBanner";
