import { Compass, Search } from "lucide-react";
import { useAvatarImage } from "@/lib/images/avatar-image";
import type { ToolCall } from "@/lib/records/tool-call";
import type { WebSearch } from "@/lib/tools/search-results";
import { MessageMarkdown } from "@/markdown";
import { classNames } from "@/ui/class-names";
import type { BrowserPage } from "../activity/browser-page";
import { portalWording, withoutScheme } from "../activity/wording";
import { browserStepLabel } from "../activity/zoravar-step";
import { Centered, PageSkeleton, ScrollArea, SkeletonLines } from "../parts/placeholders";

const MAX_RESULTS = 8;
const MAX_PARAGRAPHS = 80;
const MAX_OUTPUT_LENGTH = 40_000;
const COLUMN = "wrap-anywhere mx-auto max-w-180 px-8 py-6 text-lg";

export function SearchResultsPage({ search, isLoading }: { readonly search: WebSearch; readonly isLoading: boolean }) {
  const { query, answer, results } = search;
  return (
    <ScrollArea>
      <div className={`${COLUMN} space-y-5`}>
        <p className="flex items-center gap-2.5 border-b pb-3 font-medium text-xl">
          <Search className="size-5 text-ink-secondary" />
          {portalWording(query)}
        </p>
        {answer && (
          <div className="portal-rise rounded-lg bg-app px-4 py-3">
            <p className="font-semibold text-base text-ink-secondary">Answer</p>
            <p className="line-clamp-4">{portalWording(answer)}</p>
          </div>
        )}
        {results.slice(0, MAX_RESULTS).map(({ host, title, snippet = "" }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: results have no id and never move
          <div key={index} className="portal-rise flex gap-3" style={{ animationDelay: `${120 + 110 * index}ms` }}>
            <InitialBadge text={host || title} />
            <div className="min-w-0">
              <p className="text-base text-ink-secondary">{portalWording(host)}</p>
              <p className="truncate text-(--portal-selection) text-xl">{portalWording(title)}</p>
              <p className="line-clamp-2 text-ink-secondary">{portalWording(snippet)}</p>
            </div>
          </div>
        ))}
        {isLoading && results.length === 0 && <SkeletonLines widths={[90, 76, 84]} />}
      </div>
    </ScrollArea>
  );
}

interface PageReaderViewProps {
  readonly visit: BrowserPage;
  readonly tool: ToolCall;
  readonly host: string;
  readonly isLoading: boolean;
}

export function PageReaderView({
  visit: { url = "", title, text, targets },
  tool,
  host,
  isLoading,
}: PageReaderViewProps) {
  const { src } = useAvatarImage(tool.screen ?? "");
  if (src) {
    return (
      <ScrollArea>
        <img src={src} alt={portalWording(title ?? "What the browser shows")} className="w-full" />
      </ScrollArea>
    );
  }
  const paragraphs = text.split(/[\r\n]+/).flatMap((line) => line.trim() || []);
  if (!title && paragraphs.length === 0 && targets.length === 0) {
    return (
      <Centered>
        <Compass className={classNames("size-14 stroke-1", isLoading && "animate-breathe text-(--portal-selection)")} />
        <p className="font-medium text-ink">{portalWording(browserStepLabel(tool))}</p>
        {portalWording(withoutScheme(url))}
      </Centered>
    );
  }
  return (
    <ScrollArea>
      <PageHeader host={host} />
      <div className={`${COLUMN} space-y-3`}>
        {isLoading && !text && <SkeletonLines widths={[66, 100, 94, 72]} />}
        {title && <p className="font-semibold text-3xl">{portalWording(title)}</p>}
        {paragraphs.slice(0, MAX_PARAGRAPHS).map((paragraph, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: paragraphs have no id and never move
          <p key={index}>{portalWording(paragraph)}</p>
        ))}
        {targets.length > 0 && <p className="pt-3 font-semibold text-base text-ink-secondary">On this page</p>}
        <div className="flex flex-wrap gap-2 text-base">
          {targets.map(({ kind, label }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: labels can repeat
            <span key={index} className={`max-w-full truncate rounded-full px-3 py-1 ${targetClassName(kind)}`}>
              {portalWording(label)}
            </span>
          ))}
        </div>
      </div>
    </ScrollArea>
  );
}

/** The output of a browser tool that has no view of its own. */
export function OutputPage({ tool: { ok, output = "" }, host }: { readonly tool: ToolCall; readonly host: string }) {
  return (
    <ScrollArea>
      <PageHeader host={host} />
      {ok !== undefined && output.trim() ? (
        <div className={COLUMN}>
          <MessageMarkdown isFile text={portalWording(output.slice(0, MAX_OUTPUT_LENGTH))} />
        </div>
      ) : (
        <PageSkeleton isStill={ok !== undefined} />
      )}
    </ScrollArea>
  );
}

function PageHeader({ host }: { readonly host: string }) {
  return (
    <p className="sticky top-0 z-1 flex items-center gap-2.5 border-b bg-white px-5 py-2 font-semibold">
      <InitialBadge text={host} />
      <span className="truncate">{host}</span>
    </p>
  );
}

function InitialBadge({ text }: { readonly text: string }) {
  const [initial = "•"] = portalWording(text);
  return (
    <span
      aria-hidden="true"
      className="grid size-7 flex-none place-items-center rounded-full bg-raised font-semibold text-base"
    >
      {initial.toUpperCase()}
    </span>
  );
}

function targetClassName(kind: string): string {
  if (/button|submit/i.test(kind)) return "bg-(--portal-selection) text-white";
  if (/textbox|combobox|input/i.test(kind)) return "text-ink-secondary inset-ring inset-ring-control";
  return "bg-(--portal-selection)/8 text-(--portal-selection)";
}
