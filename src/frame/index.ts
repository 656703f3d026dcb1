export { AppRoot } from "./AppRoot";
export { ScreenErrorBoundary } from "./ScreenErrorBoundary";
export { SignInScreen } from "./sign-in/SignInScreen";
