import { Command, Plus, RefreshCw, ShieldAlert } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import { focusFirstOf, isFocusLost } from "@/lib/overlays/focus";
import { Banner, Button, EmptyPage, IconButton, LoadingRows, useQuestion } from "@/ui";
import { ClaudeUserMcpToggle } from "./claude-user-mcp-toggle";
import { ImportBox } from "./import-box";
import { addressOf, type McpServer } from "./mcp-server";
import { McpServerEditor } from "./mcp-server-editor";
import { McpServerRow } from "./mcp-server-row";
import { useMcpServers } from "./use-mcp-servers";

/** The open editor: of a new server, or of the listed one with this name. */
interface OpenEditor {
  readonly name?: string;
}

/** The user's own MCP servers. Fills the dialog of the connected apps. */
export function McpServersPanel() {
  const mcp = useMcpServers();
  const { servers, running, error, notice } = mcp;
  const isBusy = running !== undefined;
  const [editor, setEditor] = useState<OpenEditor>();
  const [isImportOpen, setImportOpen] = useState(false);
  const [json, setJson] = useState("");
  const [ask, question] = useQuestion();

  const heading = useRef<HTMLHeadingElement>(null);
  /** The control that opened the editor or the import box. */
  const opener = useRef<Element>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: closing a form and removing a row remove the pressed button
  useEffect(() => {
    if (isBusy || !isFocusLost()) return;
    const { current } = opener;
    focusFirstOf([current instanceof HTMLElement ? current : null, heading.current]);
  }, [isBusy, editor, isImportOpen]);
  const alert = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (error) alert.current?.scrollIntoView({ block: "nearest" });
  }, [error]);

  function openEditor(next: OpenEditor) {
    opener.current = document.activeElement;
    mcp.clearMessages();
    setEditor(next);
  }
  function toggleImportBox() {
    opener.current = document.activeElement;
    mcp.clearMessages();
    setImportOpen(!isImportOpen);
  }
  function endImport() {
    setImportOpen(false);
    setJson("");
  }
  async function deleteServer(server: McpServer) {
    const { name } = server;
    const isConfirmed = await ask({
      title: translate("mcp.removeConfirm", { name }),
      body: addressOf(server),
      confirmLabel: translate("mcp.removeAria", { name }),
      tone: "danger",
    });
    if (!isConfirmed) return;
    opener.current = null;
    void mcp.deleteMcpServer(server, () => setEditor((open) => (open?.name === name ? undefined : open)));
  }

  return (
    <div className="min-h-0 flex-1 overflow-y-auto px-6 pt-5 pb-[calc(1.5rem+env(safe-area-inset-bottom))] phone:px-4">
      <div className="mx-auto flex max-w-210 flex-col gap-4">
        <header className="flex flex-wrap items-start gap-x-6 gap-y-3">
          <div className="min-w-60 flex-1">
            <h3 ref={heading} tabIndex={-1} className="font-semibold text-lg outline-none">
              {translate("mcp.title")}
            </h3>
            <p className="mt-1 text-ink-secondary">{translate("mcp.subtitle")}</p>
          </div>
          <div className="flex gap-2">
            <IconButton
              icon={<RefreshCw />}
              label={translate("mcp.refreshAria")}
              busy={running === "load"}
              disabled={isBusy}
              onClick={() => void mcp.load()}
            />
            <Button disabled={isBusy} aria-expanded={isImportOpen} onClick={toggleImportBox}>
              {translate("mcp.import")}
            </Button>
            <Button
              icon={<Plus />}
              variant={editor || isImportOpen ? "raised" : "accent"}
              disabled={isBusy}
              onClick={() => openEditor({})}
            >
              {translate("mcp.addServer")}
            </Button>
          </div>
        </header>
        <ClaudeUserMcpToggle />
        {isImportOpen && (
          <ImportBox
            json={json}
            onChange={setJson}
            isImporting={running === "import"}
            isBusy={isBusy}
            onCancel={endImport}
            onImport={() => void mcp.importMcpServers(json, endImport)}
          />
        )}
        <p className="flex gap-2.5 text-ink-secondary text-sm">
          <ShieldAlert className="mt-px flex-none text-warning" />
          {translate("mcp.trustNotice")}
        </p>
        {error && <Banner ref={alert}>{error}</Banner>}
        {notice && <Banner tone="success">{notice}</Banner>}
        {editor && (
          <McpServerEditor
            key={editor.name ?? ""}
            server={servers?.find(({ name }) => name === editor.name)}
            isSaving={running === "save"}
            isBusy={isBusy}
            onCancel={() => setEditor(undefined)}
            onSave={(form, server) => void mcp.saveMcpServer(form, server, () => setEditor(undefined))}
          />
        )}
        {!servers && <LoadingRows label={translate("mcp.loading")} />}
        {servers?.length === 0 && !editor && (
          <EmptyPage icon={<Command />} title={translate("mcp.empty.title")} text={translate("mcp.empty.desc")} />
        )}
        {servers && servers.length > 0 && (
          <ul aria-label={translate("mcp.title")}>
            {servers.map((server) => (
              <McpServerRow
                key={server.name}
                server={server}
                probe={mcp.probes.get(server.name)}
                running={running}
                onTest={() => void mcp.testMcpServer(server)}
                onToggle={() => void mcp.toggleMcpServer(server)}
                onEdit={() => openEditor({ name: server.name })}
                onRemove={() => void deleteServer(server)}
              />
            ))}
          </ul>
        )}
      </div>
      {question}
    </div>
  );
}
