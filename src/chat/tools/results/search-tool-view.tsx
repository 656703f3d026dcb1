import type { WebSearch } from "@/lib/tools/search-results";
import { ENTER_ANIMATION, staggerDelay } from "./enter-animation";
import { ResultFrame } from "./result-frame";

const SHOWN = 8;

export function SearchToolView({ query, answer, results }: WebSearch) {
  return (
    <ResultFrame testId="tool-view-search" className="grid gap-2.5 p-3">
      <p className="text-ink-secondary">
        Searched for <span className="text-ink">“{query}”</span>
      </p>
      {answer && <p className="line-clamp-4 rounded-md bg-accent-tint px-3 py-2">{answer}</p>}
      <ul className="grid gap-1">
        {results.slice(0, SHOWN).map(({ title, host }, index) => (
          <li
            // biome-ignore lint/suspicious/noArrayIndexKey: the index is the result's rank
            key={index}
            className={`flex min-w-0 items-center gap-2 ${ENTER_ANIMATION}`}
            style={staggerDelay(index)}
          >
            <span
              aria-hidden="true"
              className="grid size-5 flex-none place-items-center rounded-full bg-raised font-medium text-2xs text-ink-secondary"
            >
              {(host || title).charAt(0).toUpperCase()}
            </span>
            <span className="truncate">{title}</span>
            {host && <span className="flex-none text-ink-secondary text-sm">{host}</span>}
          </li>
        ))}
      </ul>
    </ResultFrame>
  );
}
