export { AppRoot } from "./app-root";
export { CapabilitiesProvider } from "./capabilities-provider";
export { ScreenErrorBoundary } from "./screen-error-boundary";
export { SignInScreen } from "./sign-in/sign-in-screen";
export { StartingScreen } from "./starting-screen";
