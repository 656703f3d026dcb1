export { PhoneScreens } from "./phone-screens";
