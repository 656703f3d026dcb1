import { translate } from "@/lib/language/translate";
import { Spinner } from "@/ui/spinner";

/** Stands in until the start knows who is signed in. It comes to sight only where that takes longer than a moment. */
export function StartingScreen() {
  return (
    <main className="flex min-h-full flex-col items-center justify-center gap-4 p-6 text-ink-secondary transition-opacity delay-1000 duration-fold starting:opacity-0">
      <Spinner />
      <p>{translate("app.empty.connecting")}</p>
    </main>
  );
}
