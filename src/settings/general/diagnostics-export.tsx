import { useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { Button, ErrorLine, SettingRow } from "@/ui";

export function DiagnosticsExport() {
  const exporting = useAction();
  const [savedPath, setSavedPath] = useState<string | null>(null);
  const exportDiagnostics = desktopBridge()?.exportDiagnostics;
  async function exportToFile() {
    setSavedPath(null);
    setSavedPath((await exportDiagnostics?.()) ?? null);
  }
  const saved = savedPath && (
    <p role="status" className="wrap-anywhere text-success">
      {translate("settings.diagnostics.saved", { path: savedPath })}
    </p>
  );
  return (
    <SettingRow
      title={translate("settings.diagnostics.title")}
      subtitle={translate("settings.diagnostics.subtitle")}
      message={exporting.error ? <ErrorLine text={exporting.error} /> : saved}
    >
      <Button
        aria-label={translate("settings.diagnostics.aria")}
        title={exportDiagnostics ? undefined : "Available in the desktop app"}
        disabled={!exportDiagnostics}
        busy={exporting.isRunning}
        onClick={() => exporting.run(exportToFile)}
      >
        {translate(exporting.isRunning ? "settings.diagnostics.exporting" : "settings.diagnostics.export")}
      </Button>
    </SettingRow>
  );
}
