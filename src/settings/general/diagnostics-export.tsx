import { desktopBridge } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { Button, ErrorLine, SettingRow } from "@/ui";

export function DiagnosticsExport() {
  const title = translate("settings.diagnostics.title");
  const savedText = (path: string) => translate("settings.diagnostics.saved", { path });
  const exporting = useAction<string | null>({
    title,
    doneNotice: (path) => (path ? { title, text: savedText(path) } : undefined),
  });
  const exportDiagnostics = desktopBridge()?.exportDiagnostics;
  const saved = exporting.result && (
    <p role="status" className="wrap-anywhere text-success">
      {savedText(exporting.result)}
    </p>
  );
  return (
    <SettingRow
      title={title}
      subtitle={translate("settings.diagnostics.subtitle")}
      message={exporting.error ? <ErrorLine text={exporting.error} /> : saved}
    >
      <Button
        aria-label={translate("settings.diagnostics.aria")}
        title={exportDiagnostics ? undefined : "Available in the desktop app"}
        disabled={!exportDiagnostics}
        busy={exporting.isRunning}
        onClick={() => exporting.run(async () => (await exportDiagnostics?.()) ?? null)}
      >
        {translate(exporting.isRunning ? "settings.diagnostics.exporting" : "settings.diagnostics.export")}
      </Button>
    </SettingRow>
  );
}
