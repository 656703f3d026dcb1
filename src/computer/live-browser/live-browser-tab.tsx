import { Globe } from "lucide-react";
import type { ReactNode } from "react";
import { browserEngineProblem } from "@/lib/computer/browser-engine";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import type { Bot } from "@/lib/records/bot";
import { isAdminSession, useAuthSession } from "@/lib/session/use-auth-session";
import { useAppStore } from "@/store";
import { Button, EmptyPage, ErrorLine, LoadingPicture } from "@/ui";
import { LiveBrowserView } from "./live-browser-view";

/** The Browser tab for a bot with its own browser: the live view or, if it is unavailable, the reason. */
export function LiveBrowserTab({ bot }: { readonly bot: Bot }) {
  const engine = useAppStore(({ config }) => config?.browserEngine);
  const session = useAuthSession();
  const isAdmin = isAdminSession(session);
  const installation = useAction({ key: "install browser engine", title: "Browser engine" });
  if (session && !isAdmin) {
    return <Note>Only workspace administrators can view or control saved browser sessions.</Note>;
  }
  if (!bot.browser) return <Note>Enable the browser in this bot’s profile to use it.</Note>;
  const hasEngine = engine?.kind === "engine";
  const isBusy = installation.isRunning || engine?.installing === true;
  if (hasEngine && !isBusy && !engine.installError) {
    if (isAdmin) return <LiveBrowserView key={bot.id} bot={bot} />;
    return (
      <div className="grid min-h-0 flex-1 place-items-center bg-inset">
        <LoadingPicture label="Loading browser…" />
      </div>
    );
  }
  const install = () => installation.run(() => fetchLocalApi("/api/browser-engine/install", { method: "POST" }));
  return (
    <div className="flex min-h-0 flex-1 flex-col overflow-y-auto">
      <EmptyPage
        compact
        icon={<Globe />}
        title={hasEngine ? "Browser installation incomplete" : "Browser engine not installed"}
        text={
          hasEngine
            ? "agent-browser is installed, but Chrome setup has not finished. Retry the browser installation."
            : (browserEngineProblem(engine) ?? translate("browser.noEngine"))
        }
      >
        {(engine?.installable || hasEngine) && (
          <Button size="large" variant="accent" disabled={!isAdmin} busy={isBusy} onClick={() => void install()}>
            {installLabel(isBusy, hasEngine)}
          </Button>
        )}
        <ErrorLine text={installation.error || engine?.installError || ""} />
      </EmptyPage>
    </div>
  );
}

function Note({ children }: { readonly children: ReactNode }) {
  return <p className="flex flex-1 items-center justify-center gap-2 p-6 text-center text-ink-secondary">{children}</p>;
}

function installLabel(isBusy: boolean, hasEngine: boolean): string {
  if (isBusy) return "Installing… (a one-time download of about 160 MB)";
  return hasEngine ? "Retry browser installation" : "Install the browser engine";
}
