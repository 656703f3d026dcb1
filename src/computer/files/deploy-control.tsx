import { Folder, Rocket } from "lucide-react";
import { openLink } from "@/lib/links/open-link";
import type { Action } from "@/lib/local-api/use-action";
import { WORKSPACE_ROOT } from "@/lib/workspace/workspace";
import { Banner, Button, MenuItem, MenuSection, PopoverMenu, usePopover } from "@/ui";
import { deployableFolders, type SiteDeployment } from "./deploy";
import { displayEntryName, lastPathSegment } from "./workspace-paths";
import type { WorkspaceEntry } from "./workspace-requests";

interface DeployControlProps {
  readonly folder: string;
  readonly entries: readonly WorkspaceEntry[];
  readonly isWorking: boolean;
  readonly onDeploy: (path: string) => void;
}

/** Deploys the current folder, or at the root offers a menu of its folders. */
export function DeployControl({ folder, entries, isWorking, onDeploy }: DeployControlProps) {
  const menu = usePopover();
  const name = lastPathSegment(folder);
  const look = { variant: "plain", icon: <Rocket />, busy: isWorking } as const;
  if (isWorking) return <Button {...look}>Deploying…</Button>;
  if (folder !== WORKSPACE_ROOT) {
    return (
      <Button {...look} title={`Deploy ${name} as a site`} onClick={() => onDeploy(folder)}>
        <span className="max-w-28 truncate">Deploy {displayEntryName(name)}</span>
      </Button>
    );
  }
  const choices = deployableFolders(entries);
  return (
    <>
      <Button {...look} title="Deploy a folder as a site" {...menu.trigger}>
        Deploy…
      </Button>
      <PopoverMenu label="Choose a folder to deploy" align="end" width={260} {...menu.popover}>
        <MenuSection title="Deploy which folder?">
          {choices.map(({ name, path }) => (
            <MenuItem
              key={path}
              icon={<Folder />}
              title={displayEntryName(name)}
              detail="Publish it as a site"
              onClick={() => {
                menu.close();
                onDeploy(path);
              }}
            />
          ))}
          {choices.length === 0 && (
            <p className="px-2 py-1.5 text-ink-secondary text-sm">
              No project folders here yet — ask the bot to build something first.
            </p>
          )}
        </MenuSection>
      </PopoverMenu>
    </>
  );
}

/** The result of the last deployment, if there was one. */
export function DeployBanner({ deploy }: { readonly deploy: Action<SiteDeployment> }) {
  const { error, result } = deploy;
  if (!error && !result) return null;
  const url = result?.url;
  function bannerTone() {
    if (error) return "danger";
    return url ? "success" : "accent";
  }
  function dismiss() {
    deploy.clearError();
    deploy.clearResult();
  }
  return (
    <div className="px-3 pb-2">
      <Banner tone={bannerTone()} closeLabel="Dismiss" onClose={dismiss}>
        {error}
        {result && !url && stillDeployingText(result.folder)}
        {url && (
          <>
            Live:{" "}
            <button type="button" className="break-all text-start underline" onClick={() => openLink(url)}>
              {url}
            </button>
          </>
        )}
      </Banner>
    </div>
  );
}

export function stillDeployingText(folder: string): string {
  return `${folder} is still being deployed. The Deployments page shows when it is live.`;
}
