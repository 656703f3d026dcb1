import { lazy } from "@/lib/language/use-language";

/*
 * The screens of engines load on demand. They are used only by a server that runs its own engines: the platform's
 * engine is always ready and needs no setup.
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
