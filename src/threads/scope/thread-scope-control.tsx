import type { KeyboardEvent } from "react";
import { translate } from "@/lib/language/translate";
import { THREAD_SCOPES, type ThreadScope } from "@/lib/threads/thread-scope";
import { classNames } from "@/ui/class-names";

export interface ThreadScopeControlProps {
  readonly scope: ThreadScope;
  /** The scopes that contain unread threads. */
  readonly unread: readonly ThreadScope[];
  readonly onChange: (scope: ThreadScope) => void;
}

const STEPS: Readonly<Record<string, number>> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 };

/** Filters a thread list by ownership. */
export function ThreadScopeControl({ scope, unread, onChange }: ThreadScopeControlProps) {
  function handleKeyDown(event: KeyboardEvent<HTMLElement>) {
    const step = STEPS[event.key];
    if (step === undefined) return;
    event.preventDefault();
    const index = (THREAD_SCOPES.indexOf(scope) + step + THREAD_SCOPES.length) % THREAD_SCOPES.length;
    const next = THREAD_SCOPES[index] ?? scope;
    onChange(next);
    event.currentTarget.querySelectorAll<HTMLElement>("[role=radio]")[index]?.focus();
  }
  return (
    <div
      role="radiogroup"
      aria-label={translate("threadScope.label")}
      className="flex h-chip items-center gap-0.5 pl-1.5 phone:h-11"
      onKeyDown={handleKeyDown}
    >
      {THREAD_SCOPES.map((name) => (
        // biome-ignore lint/a11y/useSemanticElements: a segmented control that implements the radio group's keys itself
        <button
          key={name}
          type="button"
          role="radio"
          aria-checked={name === scope}
          tabIndex={name === scope ? 0 : -1}
          className={classNames(
            "relative rounded-sm px-1.5 py-0.5 text-xs transition-colors hover:text-ink",
            name === scope ? "bg-raised font-medium text-ink" : "text-ink-secondary",
          )}
          onClick={() => onChange(name)}
        >
          {translate(`threadScope.${name}`)}
          {name !== scope && unread.includes(name) && (
            <i
              role="img"
              aria-label={translate("task.unread")}
              className="absolute top-0 right-0 size-1.5 rounded-full bg-accent"
            />
          )}
        </button>
      ))}
    </div>
  );
}
