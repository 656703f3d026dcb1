import { isRecord } from "@shared/values/is-record";
import { z } from "zod";

const text = z.string().catch("");
const flag = z.boolean().catch(false);

/** The desktop of one bot in the container runtime of this computer. */
const perBotVm = z.object({
  botId: z.string(),
  /** The bot's name. */
  name: text,
  /** Whether this app created the container. */
  managed: flag,
  inUse: flag,
  ready: flag,
  container: text,
  /** The place where the bot works now. */
  destination: z.enum(["auto", "cloud", "vm", "local", "browser", "off"]).optional().catch(undefined),
  problem: text,
});

const cloudBox = z.object({
  boxId: z.string(),
  name: text,
  /** The state, as the hosting service names it. */
  state: text,
  inUse: flag,
  /** Whether its bot no longer exists. */
  orphaned: flag,
  ownerName: text,
});

const vpsComputer = z.object({
  /** The container's name. */
  name: z.string(),
  state: text,
  inUse: flag,
  orphaned: flag,
  ownerName: text,
});

export type PerBotVmRecord = z.infer<typeof perBotVm>;
export type CloudBoxRecord = z.infer<typeof cloudBox>;
export type VpsComputerRecord = z.infer<typeof vpsComputer>;

export interface InventoryResponse<Computer> {
  readonly configured: boolean;
  readonly available: boolean;
  readonly problem: string;
  /** Set only for computers on the user's own server. */
  readonly sshAlias: string;
  /** Set only for the per-bot desktops; 0 if unknown. */
  readonly maxInstances: number;
  readonly instances: readonly Computer[];
}

const responseSchema = z.object({
  configured: flag,
  available: flag,
  problem: text,
  sshAlias: text,
  maxInstances: z.number().catch(0),
  instances: z.array(z.unknown()).catch([]),
});

/**
 * Returns a function that parses any response without throwing. Computers without the field that identifies them are
 * omitted.
 */
function responseReader<Computer>(computer: z.ZodType<Computer>): (response: unknown) => InventoryResponse<Computer> {
  return (response) => {
    const { instances, ...rest } = responseSchema.parse(isRecord(response) ? response : {});
    return { ...rest, instances: instances.flatMap((instance) => computer.safeParse(instance).data ?? []) };
  };
}

export const readPerBotVms = responseReader(perBotVm);
export const readCloudBoxes = responseReader(cloudBox);
export const readVpsComputers = responseReader(vpsComputer);
