import { DESTINATIONS, useDestination, useThreadComputer } from "@/computer";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import { Button, SettingsCard, SwitchRow } from "@/ui";
import { CloudBackendChooser } from "@/ui/cloud-backend-chooser";
import { Hint } from "../section-parts";

/** Chooses where the bot works. If that is "Auto", also chooses what the bot may start by itself. */
export function WorksOnCard({ bot }: { readonly bot: Bot }) {
  const thread = useThreadComputer(bot);
  const { current, problems, choose, save, warning } = useDestination(thread);
  const isAuto = current === "auto";
  const tooltips = {
    ...problems,
    browser: problems.browser ?? "The built-in browser tab only; no desktop",
    off: "No computer and no built-in browser",
  };
  return (
    <SettingsCard
      title="Works on"
      subtitle={`Where this bot works${isAuto ? " (currently: auto)" : ""}. Browser is the built-in browser tab only; no desktop.`}
    >
      {/* biome-ignore lint/a11y/useSemanticElements: these are toggle buttons, not form fields */}
      <div role="group" aria-label="Works on" className="grid grid-cols-3 gap-1">
        {DESTINATIONS.map((place) => {
          const canBeBlocked = place === "local" || place === "browser";
          return (
            <Button
              key={place}
              variant={place === current ? "raised" : "plain"}
              aria-pressed={place === current}
              disabled={canBeBlocked && problems[place] !== undefined}
              title={canBeBlocked || place === "off" ? tooltips[place] : undefined}
              onClick={() => choose(place)}
            >
              {translate(`vm.dest.${place}`)}
            </Button>
          );
        })}
      </div>
      <div className="mt-3 grid grid-cols-1 gap-3 empty:hidden">
        {current === "off" && (
          <Hint>
            <strong className="font-medium text-ink">Off means no screen.</strong> This bot gets no computer and no
            built-in browser, so it cannot open a web page, click, or type anywhere. Its connected apps, MCP servers,
            files and chat all still work.
          </Hint>
        )}
        {isAuto && (
          <Hint>
            <strong className="font-medium text-ink">Auto cloud preference.</strong> This chooses what Auto may reuse
            during a task; viewing settings does not create or wake a computer.
          </Hint>
        )}
        {(isAuto || current === "cloud") && (
          <CloudBackendChooser
            value={thread.backend}
            vpsSupported={thread.gates.vps}
            onChange={(cloudBackend) => save({ cloudBackend })}
          />
        )}
        {isAuto && thread.backend === "vps" && (
          <SwitchRow
            title="Start VPS automatically"
            subtitle="Allow Auto to create or wake this bot's managed container when needed."
            checked={bot.autoStartVps === true}
            onClick={() => save({ autoStartVps: !bot.autoStartVps })}
          />
        )}
      </div>
      {warning}
    </SettingsCard>
  );
}
