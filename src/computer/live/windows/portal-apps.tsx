import type { ToolCall } from "@/lib/records/tool-call";
import { countOf } from "@/lib/text/count-of";
import { normalizedToolName } from "@/lib/tools/tool-name";
import { ToolIcon } from "@/ui";
import { classNames } from "@/ui/class-names";
import { firstText, toolInputObject, toolOutputObject, zoravarCallOf } from "../activity/tool-payload";
import { portalWording } from "../activity/wording";
import { zoravarToolLabel } from "../activity/zoravar-step";
import { DOCK_APPS } from "../chrome/dock-apps";
import { Centered } from "../parts/placeholders";
import { WindowFrame, type WindowPlacement } from "./window-frame";

interface PortalAppsProps {
  readonly frame: WindowPlacement;
  readonly tool: ToolCall | undefined;
}

/** The window for the latest step that no other window shows, such as a call to a connected app. */
export function PortalApps({ frame, tool }: PortalAppsProps) {
  const { name, action } = tool ? appCallOf(tool) : {};
  return (
    <WindowFrame {...frame} title={name || "Apps"}>
      {tool ? (
        <Centered key={`${name} ${action}`}>
          <div
            className="portal-rise grid size-18 flex-none place-items-center rounded-[22%] text-white"
            style={{ background: DOCK_APPS.apps.tile }}
          >
            <ToolIcon name={tool.name} className="size-9" />
          </div>
          <p className="portal-rise font-semibold text-2xl text-ink capitalize" style={{ animationDelay: "80ms" }}>
            {name}
          </p>
          {action && (
            <p
              className="portal-rise rounded-full bg-raised px-3 font-mono text-base/6"
              style={{ animationDelay: "140ms" }}
            >
              {action}
            </p>
          )}
          <p
            className={classNames("portal-rise", tool.ok === false && "text-(--portal-error)")}
            style={{ animationDelay: "200ms" }}
          >
            {statusOf(tool)}
          </p>
        </Centered>
      ) : (
        <Centered>No app in use yet</Centered>
      )}
    </WindowFrame>
  );
}

function appCallOf(tool: ToolCall): { name?: string; action?: string } {
  const zoravarCall = zoravarCallOf(tool);
  if (zoravarCall) return { name: "This PC", action: portalWording(zoravarToolLabel(zoravarCall.name)) };
  const input = toolInputObject(tool);
  const [summaryName, ...summaryAction] = (tool.summary ?? "").split(" · ");
  const name = firstText(input, "connector") ?? (summaryName || normalizedToolName(tool.name));
  return {
    name: portalWording(name).replace(/^orvane_?/, ""),
    action: portalWording(firstText(input, "action") ?? summaryAction.join(" · ")),
  };
}

function statusOf(tool: ToolCall): string {
  if (tool.ok === undefined) return "Working…";
  if (!tool.ok) return "Didn't go through";
  const output = toolOutputObject(tool);
  const data = output?.data ?? output ?? {};
  const items = Array.isArray(data) ? data : Object.values(data).find(Array.isArray);
  return items ? countOf(items.length, "item") : "Done";
}
