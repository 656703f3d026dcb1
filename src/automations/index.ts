import { lazy } from "@/lib/language/use-language";

/** Everything here loads on first use. Render it inside a `Suspense`. */
export const AutomationsScreen = lazy(async () => ({
  default: (await import("./page/automations-screen")).AutomationsScreen,
}));
export const ResponsibilitiesScreen = lazy(async () => ({
  default: (await import("./responsibilities/responsibilities-screen")).ResponsibilitiesScreen,
}));
export const TodayScreen = lazy(async () => ({ default: (await import("./today/today-screen")).TodayScreen }));
export const BotRoutinesCard = lazy(async () => ({ default: (await import("./bot-routines-card")).BotRoutinesCard }));
export const RoutineEditorDialog = lazy(async () => ({
  default: (await import("./editor/routine-editor-dialog")).RoutineEditorDialog,
}));
