export { AppRoot } from "./AppRoot";
export { CapabilitiesProvider } from "./CapabilitiesProvider";
export { ScreenErrorBoundary } from "./ScreenErrorBoundary";
export { StartingScreen } from "./StartingScreen";
export { SignInScreen } from "./sign-in/SignInScreen";
