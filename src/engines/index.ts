import { lazy } from "@/lib/language/use-language";

/*
 * All screens of engines load on demand. The platform's engine is always ready, so that the app shows none of them; a
 * server that runs its own engines does.
 */

export const EnginesSettingsPage = lazy(async () => ({
  default: (await import("./settings/engines-settings-page")).EnginesSettingsPage,
}));
export const EngineSetupPanel = lazy(async () => ({
  default: (await import("./setup/engine-setup-panel")).EngineSetupPanel,
}));
export const EngineUpdateNotice = lazy(async () => ({
  default: (await import("./setup/engine-notices")).EngineUpdateNotice,
}));
export const OnboardingEnginesStep = lazy(async () => ({
  default: (await import("./onboarding-engines-step")).OnboardingEnginesStep,
}));
