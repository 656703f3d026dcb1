import { ExternalLink, Globe, RotateCw } from "lucide-react";
import { type ReactNode, useMemo, useState, useSyncExternalStore } from "react";
import { translate } from "@/lib/language/translate";
import { isWebAddress } from "@/lib/links/in-app-browser";
import { openLink } from "@/lib/links/open-link";
import { keepPreviewsSignedIn, previewSignIn, signPreviewsIn } from "@/lib/workspace/preview-sign-in";
import { openLinkOfComputer } from "@/lib/workspace/preview-target";
import { goToFragment, type PageServices, queryOf } from "@/lib/workspace/use-page-links";
import { loadPageImage, useWorkspaceHtmlPage } from "@/lib/workspace/use-workspace-html-page";
import { type AppState, useAppStore, useOnComputerStart, useStore } from "@/store";
import { Banner, IconButton, Tooltip } from "@/ui";
import { classNames } from "@/ui/class-names";
import { guardFocus, SERVED_PAGE_POLICY } from "@/ui/focus-guard";
import { HtmlPreviewFrame } from "@/ui/html-preview-frame";
import { linkedPage, type PreviewedPage, servedFile, startPageFile } from "./served-file";

export interface ServicePreviewProps {
  /** The server's URL for the user's browser. */
  readonly url: string;
  /** The server's address on the bot's computer, such as "localhost:3000". */
  readonly label: string;
  /** The command that started the server, if known. */
  readonly command?: string;
  /** For use in a panel: fills the flex container and shows the live server first. */
  readonly fill?: boolean;
}

type Source = "file" | "server";

/** Previews a page that the selected bot serves, either from its HTML file or live from the server. */
export function ServicePreview({ command, fill = false, ...start }: ServicePreviewProps) {
  const store = useStore();
  /** The page to which the user has followed a link. */
  const [linked, setLinked] = useState<PreviewedPage>();
  const { url, label } = linked ?? start;
  const { isDone, error } = useSyncExternalStore(keepPreviewsSignedIn, previewSignIn);
  // Only a click on Reload may wake the computer.
  const [{ reloads, mayWake }, setLoad] = useState({ reloads: 0, mayWake: false });
  const [chosenSource, setChosenSource] = useState<Source>(fill ? "server" : "file");
  // The thread may have mentioned more paths since, so each reload looks the file up again.
  // biome-ignore lint/correctness/useExhaustiveDependencies: `reloads` invalidates the memo
  const file = useMemo(
    () => fileOfSelectedBot(store.state(), start.label, command),
    [store, start.label, command, reloads],
  );
  const canShowFile = file !== undefined && !file.isStartPage;
  const path = linked ? linked.path : file?.path;
  // Read the file again after each turn, because the bot may have changed it.
  const refreshKey = useAppStore(({ bots }) => String(bots.find(({ id }) => id === file?.botId)?.busy));
  const page = useWorkspaceHtmlPage(file?.botId, file?.threadId, path, {
    reloadKey: String(reloads),
    refreshKey,
    mayWake: mayWake && canShowFile,
  });
  useOnComputerStart(canShowFile && !page.html, () => setLoad({ reloads: reloads + 1, mayWake: false }));
  const showsFile = canShowFile && chosenSource === "file" && !page.failed;

  function followLink(reference: string, isClicked: boolean) {
    const next = linkedPage({ url, label, path }, reference);
    if (isClicked && next?.path === path && goToFragment(reference, queryOf(label))) return;
    // Open documents, such as PDFs, in the browser: the frame would stay blank, and the user could not go back.
    const isDocument = next && !next.path && /^[^?#]*\.\w+(?=$|[?#])/.test(next.label);
    if (next && !isDocument) setLinked(next);
    else if (next && isClicked) openLink(next.url);
    else if (file && isWebAddress(reference)) openLinkOfComputer(reference, file);
  }
  async function reload() {
    if (error && !showsFile) await signPreviewsIn(); // without it, the server would refuse the page
    setLoad({ reloads: reloads + 1, mayWake: true });
  }
  return (
    <section
      data-testid="service-preview"
      aria-label={label}
      className={classNames("w-full overflow-hidden rounded-lg border bg-code", fill && "flex min-h-0 flex-1 flex-col")}
    >
      <header className="flex h-9 items-center gap-1 pr-1 pl-3 phone:h-12">
        <Globe className="size-3.5 text-ink-secondary" />
        <span dir="ltr" title={url} className="fact min-w-0 flex-1 truncate px-1 text-start">
          {label}
        </span>
        {canShowFile && <SourceChoice chosen={chosenSource} onChoose={setChosenSource} />}
        <IconButton
          icon={<RotateCw className="size-3.5" />}
          label={translate("toolDetail.preview.reload")}
          onClick={reload}
        />
        <IconButton
          icon={<ExternalLink className="size-3.5" />}
          label={translate("toolDetail.preview.open")}
          onClick={() => openLink(url)}
        />
      </header>
      <div className={classNames("border-t", fill ? "min-h-0 flex-1" : "h-104")}>{renderBody()}</div>
    </section>
  );

  function renderBody(): ReactNode {
    if (showsFile) {
      if (!page.html) return <Waiting />;
      const services: PageServices = {
        itemsKey: file.threadId,
        query: queryOf(label),
        onLink: followLink,
        loadImage: (reference) => loadPageImage(file, reference, path ?? file.path),
      };
      return <HtmlPreviewFrame key={reloads} html={page.html} title={label} {...services} />;
    }
    if (error && !isDone) {
      return (
        <div className="p-3">
          <Banner>{error}</Banner>
        </div>
      );
    }
    if (!isDone) return <Waiting />;
    // Allow dialogs only in a page that the user has opened. One inside a thread opens by itself, and could cover the
    // whole app with the print dialog.
    const modals = fill ? " allow-modals" : "";
    return (
      <iframe
        key={`${reloads} ${page.changes ?? 0}`}
        title={label}
        src={url}
        loading="lazy"
        sandbox={`allow-scripts allow-same-origin allow-forms allow-popups${modals}`}
        allow={SERVED_PAGE_POLICY}
        ref={guardFocus}
        className="scheme-light size-full bg-white"
      />
    );
  }
}

function Waiting() {
  return <p className="p-4 text-ink-secondary">{translate("toolDetail.preview.loading")}</p>;
}

function SourceChoice({ chosen, onChoose }: { readonly chosen: Source; readonly onChoose: (source: Source) => void }) {
  const sources = [
    { source: "file", name: "toolDetail.preview.file", hint: "toolDetail.preview.fileHint" },
    { source: "server", name: "toolDetail.preview.server", hint: "toolDetail.preview.serverHint" },
  ] as const;
  return (
    // biome-ignore lint/a11y/useSemanticElements: these are toggle buttons, not form fields, so <fieldset> does not fit
    <div role="group" aria-label={translate("toolDetail.preview.source")} className="flex flex-none gap-0.5">
      {sources.map(({ source, name, hint }) => (
        <Tooltip key={source} text={translate(hint)}>
          <button
            type="button"
            aria-pressed={chosen === source}
            aria-description={translate(hint)}
            onClick={() => onChoose(source)}
            className={classNames(
              "h-chip rounded-sm px-2 text-sm transition-colors",
              chosen === source ? "bg-raised font-medium" : "text-ink-secondary hover:bg-raised hover:text-ink",
            )}
          >
            {translate(name)}
          </button>
        </Tooltip>
      ))}
    </div>
  );
}

interface ServedFile {
  readonly botId: string;
  readonly threadId: string;
  readonly path: string;
  /** Whether the server creates its start page from the file. The file is then only watched for changes, not shown. */
  readonly isStartPage: boolean;
}

function fileOfSelectedBot({ bots, selectedId }: AppState, label: string, command?: string): ServedFile | undefined {
  const bot = bots.find(({ id }) => id === selectedId);
  if (!bot) return undefined;
  const shown = servedFile(label, bot.messages, command);
  const path = shown ?? startPageFile(label, bot.messages, command);
  return path ? { botId: bot.id, threadId: bot.threadId, path, isStartPage: shown === undefined } : undefined;
}
