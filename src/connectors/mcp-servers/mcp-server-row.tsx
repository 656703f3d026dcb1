import { Check, FlaskConical, Globe, Pencil, SquareTerminal, Trash2 } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { Button, IconButton, Plate, StatusTag } from "@/ui";
import { addressOf, isUrlMcpServer, type McpServer } from "./mcp-server";
import type { McpOperation, McpProbe } from "./use-mcp-servers";

interface McpServerRowProps {
  readonly server: McpServer;
  /** The result of the server's last test. */
  readonly probe: McpProbe | undefined;
  readonly running: McpOperation | undefined;
  readonly onTest: () => void;
  readonly onToggle: () => void;
  readonly onEdit: () => void;
  readonly onRemove: () => void;
}

export function McpServerRow({ server, probe, running, onTest, onToggle, onEdit, onRemove }: McpServerRowProps) {
  const { name, enabled } = server;
  const address = addressOf(server);
  const busyProps = (operation: McpOperation) => ({
    busy: running === operation,
    disabled: running !== undefined && running !== operation,
  });
  return (
    <li data-mcp-server className="flex flex-wrap items-center gap-x-3 gap-y-2 border-t py-3">
      <Plate size="medium" tone={enabled ? "success" : undefined}>
        {isUrlMcpServer(server) ? <Globe /> : <SquareTerminal />}
      </Plate>
      <div className="min-w-0 flex-1 basis-56">
        <p className="flex items-center gap-2">
          <span className="truncate font-medium">{name}</span>
          <StatusTag tone={enabled ? "success" : undefined}>
            {translate(enabled ? "mcp.badge.on" : "mcp.badge.off")}
          </StatusTag>
        </p>
        <p className="truncate font-mono text-ink-secondary text-sm" title={address}>
          {address}
        </p>
        <SecretNames server={server} />
      </div>
      <div className="flex items-center gap-1.5">
        <Button icon={<FlaskConical />} onClick={onTest} {...busyProps(`test ${name}`)}>
          {translate("mcp.test")}
        </Button>
        <Button
          data-mcp-toggle
          aria-label={translate("mcp.toggleAria", {
            name,
            state: translate(enabled ? "mcp.state.off" : "mcp.state.on"),
          })}
          onClick={onToggle}
          {...busyProps(`toggle ${name}`)}
        >
          {translate(enabled ? "mcp.turnOff" : "mcp.turnOn")}
        </Button>
        <IconButton
          icon={<Pencil />}
          label={translate("mcp.editAria", { name })}
          disabled={running !== undefined}
          onClick={onEdit}
        />
        <IconButton
          icon={<Trash2 />}
          label={translate("mcp.removeAria", { name })}
          onClick={onRemove}
          {...busyProps(`remove ${name}`)}
        />
      </div>
      {probe && <ProbeLine probe={probe} />}
    </li>
  );
}

function SecretNames({ server }: { readonly server: McpServer }) {
  const names = isUrlMcpServer(server) ? server.headerKeys : server.envKeys;
  if (names.length === 0) return null;
  return (
    <p className="wrap-anywhere text-ink-secondary text-sm">
      {translate(isUrlMcpServer(server) ? "mcp.headersSaved" : "mcp.secretsSaved", { keys: names.join(", ") })}
    </p>
  );
}

function ProbeLine({ probe }: { readonly probe: McpProbe }) {
  return (
    <p role="status" className="wrap-anywhere w-full pl-10 text-sm">
      {probe.ok ? (
        <span className="flex gap-1.5 text-success">
          <Check className="mt-px flex-none" />
          {translate("mcp.probe.connected")} {describeMcpProbeTools(probe.tools)}
        </span>
      ) : (
        <span className="text-danger">{probe.error}</span>
      )}
    </p>
  );
}

function describeMcpProbeTools(tools: readonly { readonly name: string }[] = []): string {
  const names = tools.map(({ name }) => name).join(", ");
  if (tools.length === 0) return translate("mcp.probe.noTools");
  if (tools.length === 1) return translate("mcp.probe.toolsOne", { names });
  return translate("mcp.probe.toolsMany", { count: tools.length, names });
}
