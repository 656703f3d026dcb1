export { AppRoot } from "./app-root";
export { CapabilitiesProvider } from "./capabilities-provider";
export { CrashPage } from "./crash-page";
export { ScreenErrorBoundary } from "./screen-error-boundary";
export { StartingScreen } from "./starting-screen";
