import { Bot, CalendarCheck, CodeXml, FolderInput, Inbox, MessagesSquare, Sparkles, Telescope } from "lucide-react";
import { type ReactNode, Suspense, useState } from "react";
import { trackEvent } from "@/lib/analytics/analytics";
import { translate } from "@/lib/language/translate";
import { lazy } from "@/lib/language/use-language";
import { useAction } from "@/lib/local-api/use-action";
import { useAppStore, useDispatch } from "@/store";
import { dispatchAndWait } from "@/store/dispatch-and-wait";
import { Banner, Chip, Dialog, Plate, Spinner } from "@/ui";
import { useAgentImport } from "./import/use-agent-import";
import { STARTER_BOTS, type StarterBot } from "./starter-bots";

const AgentImportWizard = lazy(async () => ({
  default: (await import("./import/agent-import-wizard")).AgentImportWizard,
}));

const CONNECTOR_APP_NAMES: Readonly<Record<string, string>> = {
  gmail: "Gmail",
  github: "GitHub",
  discord: "Discord",
  slack: "Slack",
  googlecalendar: "Calendar",
  notion: "Notion",
  linear: "Linear",
};

const ROLE_ICONS: Readonly<Record<string, ReactNode>> = {
  assistant: <Sparkles />,
  inbox: <Inbox />,
  research: <Telescope />,
  coder: <CodeXml />,
  community: <MessagesSquare />,
  ops: <CalendarCheck />,
};

/** Offers a blank bot, a bot with a role, or agents from another app. */
export function NewAgentDialog({ onCreated }: { readonly onCreated: () => void }) {
  const isCreating = useAppStore((state) => state.botCreationPending);
  const dispatch = useDispatch();
  const creating = useAction({ title: translate("sidebar.newBot") });
  // Open the import view at once if an import is running, or if the user has not confirmed its result yet.
  const { isRunning, results } = useAgentImport();
  const [isImporting, setImporting] = useState(isRunning || results !== undefined);
  const close = () => dispatch({ type: "toggleNewBot", open: false });

  function createFromRole(role?: StarterBot) {
    if (isCreating) return;
    const createBot = async () => {
      await dispatchAndWait<unknown>(dispatch, (outcome) => ({
        ...{ type: "newBot", role },
        ...{ onCreated: outcome.onDone, showError: outcome.showError },
      }));
      trackEvent("bot_created", { role: role?.id ?? "blank" });
    };
    void creating.run(createBot, () => {
      close();
      onCreated();
    });
  }

  return (
    <Dialog
      wide
      title={translate("sidebar.newBot")}
      description={translate("newBot.intro")}
      isBusy={isCreating}
      onClose={close}
    >
      {creating.error && (
        <div className="mb-4">
          <Banner>{creating.error}</Banner>
        </div>
      )}
      {isImporting ? (
        <Suspense fallback={<Spinner />}>
          <AgentImportWizard onBack={() => setImporting(false)} onDone={close} />
        </Suspense>
      ) : (
        <div className="grid gap-2 md:grid-cols-2">
          <Choice
            icon={<Bot />}
            title={translate("newBot.blank")}
            description={translate("newBot.blankDescription")}
            disabled={isCreating}
            onChoose={() => createFromRole()}
          />
          {STARTER_BOTS.map((role) => (
            <Choice
              key={role.id}
              icon={ROLE_ICONS[role.id]}
              title={role.title}
              description={role.description}
              apps={role.apps}
              disabled={isCreating}
              onChoose={() => createFromRole(role)}
            />
          ))}
          <Choice
            icon={<FolderInput />}
            title={translate("agentImport.title")}
            description={translate("agentImport.description")}
            disabled={isCreating}
            onChoose={() => setImporting(true)}
          />
        </div>
      )}
    </Dialog>
  );
}

interface ChoiceProps {
  readonly icon: ReactNode;
  readonly title: string;
  readonly description: string;
  readonly apps?: readonly string[];
  readonly disabled: boolean;
  readonly onChoose: () => void;
}

function Choice({ icon, title, description, apps = [], disabled, onChoose }: ChoiceProps) {
  return (
    <button
      type="button"
      disabled={disabled}
      className="group flex items-start gap-3 rounded-lg border p-3 text-start transition-colors enabled:active:bg-raised-hover enabled:hover:bg-raised disabled:opacity-45"
      onClick={onChoose}
    >
      <Plate size="medium">{icon}</Plate>
      <span className="min-w-0 flex-1">
        <span className="block font-medium">{title}</span>
        <span className="block text-ink-secondary text-sm">{description}</span>
        {apps.length > 0 && (
          <span className="mt-2 flex flex-wrap gap-1">
            {apps.map((slug) => (
              <Chip key={slug} className="bg-raised group-hover:bg-raised-hover">
                {CONNECTOR_APP_NAMES[slug] ?? slug}
              </Chip>
            ))}
          </span>
        )}
      </span>
    </button>
  );
}
