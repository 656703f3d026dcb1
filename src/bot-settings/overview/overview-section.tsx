import { ArrowRight, CircleDashed, Sparkles } from "lucide-react";
import { translate } from "@/lib/language/translate";
import type { BotOverview, SetupStep } from "@/lib/records/bot-profile";
import { shortDateOrTime } from "@/lib/time/recency";
import { MessageMarkdown } from "@/markdown";
import { Banner, Button, LoadingRows, SettingsCard } from "@/ui";
import { Hint } from "../section-parts";
import { PromptPreview } from "./prompt-preview";
import type { OverviewResources } from "./use-bot-overview";

interface OverviewActions {
  readonly canOpen: (section: string) => boolean;
  readonly onOpen: (section: string) => void;
  /** Missing if the bot cannot configure itself now. */
  readonly onSetup?: () => void;
}

export function BotOverviewSection({ overview, prompt, ...actions }: OverviewResources & OverviewActions) {
  const { loaded, reload } = overview;
  if (!loaded.value) {
    if (loaded.status !== "failed")
      return (
        <SettingsCard>
          <LoadingRows label="Loading…" />
        </SettingsCard>
      );
    const retry = <Button onClick={() => Promise.all([reload(), prompt.reload()])}>Try again</Button>;
    return (
      <Banner details={loaded.reason} action={retry}>
        Couldn’t load the overview.
      </Banner>
    );
  }
  const { who, does, reaches, wont, recent, setup } = loaded.value;
  const { canOpen, onOpen } = actions;
  return (
    <>
      {loaded.status === "failed" && (
        <Banner tone="warning">Couldn’t refresh — showing the last loaded overview.</Banner>
      )}
      <SetupIdeas ideas={setup.filter(({ done }) => !done)} {...actions} />
      <WhoCard who={who} onReadAll={() => onOpen("soul")} />
      <SettingsCard>
        <div className="grid grid-cols-1 gap-3">
          <Facts title="Does" facts={does} emptyText="Nothing scheduled or learned yet." />
          <Facts title="Can reach" facts={reaches} emptyText="Nothing yet." />
          <Facts title="Won’t" facts={wont} />
        </div>
      </SettingsCard>
      <PromptPreview prompt={prompt} />
      <SettingsCard
        title="Recent changes"
        action={
          canOpen("history") && (
            <Button variant="plain" className="-mr-2" onClick={() => onOpen("history")}>
              View all →
            </Button>
          )
        }
      >
        {recent.length === 0 && <Hint>No threads yet.</Hint>}
        <ul className="grid grid-cols-1 gap-1">
          {recent.map(({ at, summary }) => (
            <li key={`${at} ${summary}`} className="flex items-baseline gap-1">
              <span className="truncate">{summary}</span>
              <span className="flex-none text-ink-secondary text-sm">· {shortDateOrTime(at)}</span>
            </li>
          ))}
        </ul>
      </SettingsCard>
    </>
  );
}

const IDEA_ROW = "flex min-h-control w-full items-center gap-2 rounded-sm px-2 text-left";

function SetupIdeas({ ideas, canOpen, onOpen, onSetup }: OverviewActions & { readonly ideas: readonly SetupStep[] }) {
  if (ideas.length === 0) return null;
  const marker = <CircleDashed className="size-3.5 text-ink-tertiary" />;
  return (
    <SettingsCard title={translate("botSetup.ideas")} subtitle={translate("botSetup.optional")}>
      <ul className="-mx-2">
        {ideas.map(({ id, label, section }) => (
          <li key={id}>
            {canOpen(section) ? (
              <button
                type="button"
                className={`${IDEA_ROW} transition-colors hover:bg-raised`}
                onClick={() => onOpen(section)}
              >
                {marker}
                <span className="flex-1">{label}</span>
                <ArrowRight className="size-3.5 text-ink-tertiary" />
              </button>
            ) : (
              <span className={IDEA_ROW}>
                {marker}
                {label}
              </span>
            )}
          </li>
        ))}
      </ul>
      {onSetup && (
        <Button icon={<Sparkles />} className="mt-2" title={translate("botSetup.help")} onClick={onSetup}>
          {translate("botSetup.withBot")}
        </Button>
      )}
    </SettingsCard>
  );
}

function WhoCard({ who, onReadAll }: { readonly who: BotOverview["who"]; readonly onReadAll: () => void }) {
  const { name, title, blurb, soulLead } = who;
  return (
    <SettingsCard title={name} subtitle={title}>
      {(blurb || soulLead) && (
        <div className="grid grid-cols-1 justify-items-start gap-2">
          {blurb && <p className="wrap-anywhere">{blurb}</p>}
          {soulLead && (
            <>
              <div className="max-h-[3lh] w-full overflow-hidden text-ink-secondary">
                <MessageMarkdown text={soulLead} isFile />
              </div>
              <Button onClick={onReadAll}>Read all</Button>
            </>
          )}
        </div>
      )}
    </SettingsCard>
  );
}

interface FactsProps {
  readonly title: string;
  readonly facts: readonly string[];
  /** The text that is shown if there are no facts. If it is missing too, nothing is rendered. */
  readonly emptyText?: string;
}

function Facts({ title, facts, emptyText }: FactsProps) {
  if (facts.length === 0 && !emptyText) return null;
  return (
    <div>
      <h3 className="font-medium">{title}</h3>
      <ul className="wrap-break-word mt-0.5 list-disc pl-4 text-ink-secondary marker:text-ink-tertiary">
        {facts.map((fact) => (
          <li key={fact}>{fact}</li>
        ))}
      </ul>
      {facts.length === 0 && <Hint>{emptyText}</Hint>}
    </div>
  );
}
