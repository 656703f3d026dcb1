import { z } from "zod";
import { cloudApi } from "../../platform/cloud-api";
import { bareOrWrappedList, optionalText } from "../../platform/lenient-fields";
import { sameFolderLoose } from "./local-computer";
import { readTunnel, tunnelPath } from "./tunnel-requests";

const permissionsSchema = bareOrWrappedList(
  "permissions",
  z.object({
    capability: z.string(),
    status: z.string().catch(""),
    expiresAt: z.string().nullish().catch(null),
    scope: z
      .object({ paths: z.array(z.string()).catch([]), workingDir: optionalText })
      .catch({ paths: [], workingDir: undefined }),
  }),
);

/** The id of the tunnel that is known to offer control of the screen, mouse and keyboard. */
let zoravarTunnelId: string | undefined;

/** Allows bots to use a folder's files and to run commands in it. Returns whether a permission was missing. */
export async function ensureFolderPermissions(tunnelId: string, folder: string, platform: string): Promise<boolean> {
  const permissions = await readPermissions(tunnelId);
  const isFolder = (path: string | undefined) => path !== undefined && sameFolderLoose(path, folder, platform);
  const hasFiles = permissions.some(
    ({ capability, scope }) => capability === "filesystem" && scope.paths.some(isFolder),
  );
  const hasCommands = permissions.some(({ capability, scope }) => capability === "shell" && isFolder(scope.workingDir));
  if (!hasFiles) await grantCapability(tunnelId, "filesystem", { paths: [folder] });
  if (!hasCommands) await grantCapability(tunnelId, "shell", { workingDir: folder });
  return !hasFiles || !hasCommands;
}

/** Allows bots to use the screen, mouse and keyboard. Returns whether that changed anything. */
export async function ensureZoravarCapability(tunnelId: string): Promise<boolean> {
  if (zoravarTunnelId === tunnelId) return false;
  const { capabilities } = await readTunnel(tunnelId);
  const isOffered = capabilities.includes("zoravar");
  if (!isOffered) {
    const wanted = new Set([...capabilities, "filesystem", "shell", "zoravar"]);
    await cloudApi.patch(tunnelPath(tunnelId), { capabilities: [...wanted] });
  }
  const isGranted = (await readPermissions(tunnelId)).some(({ capability }) => capability === "zoravar");
  if (!isGranted) await grantCapability(tunnelId, "zoravar", {});
  zoravarTunnelId = tunnelId;
  if (isOffered && isGranted) return false;
  console.info(`[orvane computer] ${tunnelId}: apps, mouse and keyboard enabled on Orvane`);
  return true;
}

/** Reads the tunnel's current permissions from the platform. */
async function readPermissions(tunnelId: string) {
  const all = permissionsSchema.parse(await cloudApi.get(permissionsPath(tunnelId)));
  return all.filter(
    ({ status, expiresAt }) => status === "active" && !(expiresAt && Date.parse(expiresAt) <= Date.now()),
  );
}

async function grantCapability(tunnelId: string, capability: string, scope: object): Promise<void> {
  await cloudApi.post(permissionsPath(tunnelId), { capability, scope });
}

function permissionsPath(tunnelId: string): string {
  return `/tunnel/permissions/${encodeURIComponent(tunnelId)}`;
}
