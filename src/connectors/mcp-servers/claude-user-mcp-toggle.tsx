import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { useAppStore, useSaveConfig } from "@/store";
import { ErrorLine, SwitchRow } from "@/ui";

/** Whether bots on the Claude Code engine also get the MCP servers of the user's own Claude Code set-up. */
export function ClaudeUserMcpToggle() {
  const isOn = useAppStore(({ config }) => config?.features.claudeUserMcp === true);
  const saveConfig = useSaveConfig();
  const { isRunning, error, run } = useAction({ title: translate("mcp.claude.title") });
  return (
    <section className="rounded-lg border px-4 py-3.5">
      <SwitchRow
        title={translate("mcp.claude.title")}
        subtitle={translate("mcp.claude.desc")}
        aria-label={translate("mcp.claude.aria")}
        checked={isOn}
        busy={isRunning}
        onClick={() => void run(() => saveConfig({ features: { claudeUserMcp: !isOn } }))}
      />
      <ErrorLine text={error && translate("mcp.claude.error")} />
    </section>
  );
}
