import { Check } from "lucide-react";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { Button } from "@/ui/button";
import { useCopy } from "@/ui/use-copy";

const COPIED_MS = 2000;

export interface CrashPageProps {
  readonly reason: unknown;
  /** React's component stack; empty until it is known. */
  readonly componentStack: string;
}

/** Shown after a render error. Drafts are persisted separately, so reloading loses nothing. */
export function CrashPage({ reason, componentStack }: CrashPageProps) {
  const { isCopied, copy } = useCopy(COPIED_MS);
  return (
    <main role="alert" className="flex min-h-full flex-col items-center justify-center p-6">
      <div className="flex w-full max-w-115 flex-col gap-4">
        <h1 className="font-semibold text-xl">Something went wrong on this screen</h1>
        <p className="text-ink-secondary">
          The app hit an error while drawing and stopped rather than show a broken view. Reloading takes you back to
          your bots; nothing you sent is lost — it lives on the Orvane cloud.
        </p>
        <p className="fact wrap-anywhere max-h-40 overflow-y-auto rounded-lg bg-inset px-3 py-2">
          {headlineOf(reason)}
        </p>
        <div className="flex justify-end gap-2">
          <Button
            size="large"
            icon={isCopied && <Check className="text-success" />}
            onClick={() => copy(crashDetails(reason, componentStack))}
          >
            Copy details
          </Button>
          <Button variant="accent" size="large" onClick={() => location.reload()}>
            Reload
          </Button>
        </div>
      </div>
    </main>
  );
}

function crashDetails(reason: unknown, componentStack: string): string {
  const stack = (reason instanceof Error && reason.stack) || "";
  const lines = [`${APP_CONFIG.productName} ${APP_CONFIG.version}`, headlineOf(reason), stack];
  return [...lines, ...(componentStack ? ["", "Component stack:", componentStack] : [])].join("\n");
}

function headlineOf(reason: unknown): string {
  if (!(reason instanceof Error)) return `Error: ${reason ?? "unknown"}`;
  return `${reason.name || "Error"}: ${reason.message || "unknown"}`;
}
