import { revealHiddenText } from "@shared/values/reveal-hidden-text";

interface SkillSummaryProps {
  readonly name: string;
  readonly version?: number;
  readonly description: string;
  readonly note: string;
  readonly onClick: () => void;
}

/** The main part of a skill's row. Pressing it shows the skill's text. */
export function SkillSummary({ name, version, description, note, onClick }: SkillSummaryProps) {
  return (
    <button
      type="button"
      className="group grid min-w-0 flex-1 grid-cols-1 gap-0.5 rounded-xs text-left"
      onClick={onClick}
    >
      <span className="truncate font-mono text-sm">
        <span className="font-semibold group-hover:underline">{name}</span>
        {version !== undefined && <span className="text-ink-secondary"> v{version}</span>}
      </span>
      <span className="wrap-break-word line-clamp-2 text-sm">{revealHiddenText(description)}</span>
      <span className="text-ink-secondary text-xs">{note}</span>
    </button>
  );
}
