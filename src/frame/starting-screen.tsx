import { translate } from "@/lib/language/translate";
import { Spinner } from "@/ui/spinner";

/** Shown while the session is checked at start-up. It fades in after a delay, so a fast start does not flash it. */
export function StartingScreen() {
  return (
    <main className="flex min-h-full flex-col items-center justify-center gap-4 p-6 text-ink-secondary transition-opacity delay-1000 duration-fold starting:opacity-0">
      <Spinner />
      <p>{translate("app.empty.connecting")}</p>
    </main>
  );
}
