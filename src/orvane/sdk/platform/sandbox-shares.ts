import { reasonOf } from "@shared/errors/reason";
import { isRecord } from "@shared/values/is-record";
import { sdkRest } from "../rest/rest";

export interface NewSandboxShare {
  readonly sandboxId: string;
  readonly port: number;
  readonly ttl?: string | number;
  readonly label?: string;
}

/** Public links to ports of a sandbox. */
export const sandboxShares = {
  async list(sandbox: string): Promise<unknown> {
    const response = await sdkRest.get("/p/share", {
      query: { sandbox_id: sandbox },
      failure: "Failed to load public links",
    });
    return (isRecord(response) && response.shares) || [];
  },
  create: ({ sandboxId, ...share }: NewSandboxShare) =>
    sdkRest.post("/p/share", { sandbox_id: sandboxId, ...share }, { failure: "Failed to generate public URL" }),
  async revoke(sandbox: string, share: string): Promise<void> {
    await sdkRest
      .delete(`/p/share/${encodeURIComponent(share)}`, { query: { sandbox_id: sandbox } })
      .catch((error: unknown) => {
        throw new Error(reasonOf(error) || "Failed to revoke public link");
      });
  },
};
