import "@/ui/page.css";
import { createRoot } from "react-dom/client";
import { AutomationsScreen } from "@/automations/page/automations-screen";
import type { Routine, RoutineRun } from "@/lib/records/routine";
import { addDays, atTimeOfDay, startOfWeek } from "@/lib/schedules/dates";
import { createAppStore } from "@/store/app-store";
import { fakeBot } from "@/store/fake-records";
import { AppStoreContext } from "@/store/hooks";
import { waitForPaint } from "./fake-app";

declare global {
  var openCalendar: (routines: number) => Promise<void>;
  /** Drags a bot over every day of the week. */
  var dragOverWeek: () => Promise<void>;
  /** Changes a run. Returns how often the page then converted a time between time zones. */
  var conversionsOfChangedRun: () => Promise<number>;
}

const DRAG_TYPE = "application/x-opennibb-bot";
const STEPS_PER_DAY = 40;

const bot = fakeBot("b");
const monday = startOfWeek(Date.now());
const container = document.body.appendChild(document.createElement("div"));
container.style.cssText = "display: flex; height: 100vh";
const root = createRoot(container);
globalThis.fetch = () => new Promise(() => {});
let store = createAppStore();

globalThis.openCalendar = async (count) => {
  root.render(null);
  store = createAppStore();
  store.dispatch({ type: "hydrate", bots: [bot], groups: [], sections: [], computerControl: {} });
  store.dispatch({
    type: "routinesHydrated",
    routines: Array.from({ length: count }, (_, n) => cronRoutine(n)),
    runs: [],
  });
  root.render(
    <AppStoreContext value={store}>
      <AutomationsScreen onBack={() => {}} onOpenRoom={() => {}} />
    </AppStoreContext>,
  );
  while (!container.querySelector("[data-calendar-event]")) await waitForPaint();
};

globalThis.dragOverWeek = async () => {
  const dataTransfer = new DataTransfer();
  dataTransfer.setData(DRAG_TYPE, bot.id);
  for (const column of container.querySelectorAll("[role=group][aria-label$=calendar]")) {
    const { left, top } = column.getBoundingClientRect();
    const point = { bubbles: true, cancelable: true, dataTransfer, clientX: left + 20 };
    for (let step = 0; step < STEPS_PER_DAY; step++) {
      column.dispatchEvent(new DragEvent("dragover", { ...point, clientY: top + 500 + step * 10 }));
      await waitForPaint();
    }
    if (!column.querySelector("[data-selected-time]")) throw new Error("The calendar did not accept the drag");
    column.dispatchEvent(new DragEvent("dragleave", point));
  }
};

globalThis.conversionsOfChangedRun = async () => {
  let conversions = 0;
  const { formatToParts } = Intl.DateTimeFormat.prototype;
  Intl.DateTimeFormat.prototype.formatToParts = function (date) {
    conversions++;
    return formatToParts.call(this, date);
  };
  store.dispatch({ type: "routineRunPatched", run: firstRun() });
  while (!container.innerHTML.includes("Completed")) await waitForPaint();
  return conversions;
};

/** Creates a routine that runs once a day. The time depends on the index. */
function cronRoutine(index: number): Routine {
  const expression = `${(index * 7) % 60} ${index % 24} * * *`;
  return {
    ...{ id: `r${index}`, name: `Routine ${index}`, prompt: "Work", target: "bot", botId: bot.id, runOn: "cloud" },
    ...{ enabled: true, schedule: { type: "cron", expression, timeZone: "Asia/Kolkata" }, durationMinutes: 30 },
    ...{ rememberLastRun: false, nextRunAt: monday, createdAt: monday, updatedAt: monday },
  };
}

function firstRun(): RoutineRun {
  const at = atTimeOfDay(addDays(monday, 0), "00:00");
  return {
    ...{ id: "run", routineId: "r0", routineName: "Routine 0", prompt: "Work", target: "bot", botId: bot.id },
    ...{ runOn: "cloud", status: "completed", manual: false, scheduledFor: at, createdAt: at },
  };
}
