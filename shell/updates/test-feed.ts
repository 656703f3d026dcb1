import { createHash, generateKeyPairSync, type KeyObject, sign } from "node:crypto";
import { once } from "node:events";
import { createServer, type ServerResponse } from "node:http";
import { stringify } from "yaml";
import { manifestName } from "./feed";

export const MANIFEST = manifestName(process.platform);
export const ARCHIVE = "orvane.tar.gz";

/** The content of a file, or a function that writes another kind of response. */
type FeedFile = Buffer | ((response: ServerResponse) => void);

/** Starts an update feed for tests on the loopback interface, with its own signing key. */
export async function startTestFeed() {
  const { privateKey, publicKey } = generateKeyPairSync("ed25519");
  const files = new Map<string, FeedFile>();
  const server = createServer(({ url = "" }, response) => {
    const file = files.get(new URL(url, "http://feed").pathname.slice(1));
    if (typeof file === "function") file(response);
    else response.writeHead(file ? 200 : 404).end(file);
  });
  await once(server.listen(0, "127.0.0.1"), "listening");
  const address = server.address();
  return {
    files,
    url: `http://127.0.0.1:${typeof address === "object" && address?.port}/`,
    publicKey: publicKey.export({ format: "der", type: "spki" }).subarray(-32).toString("base64"),
    /** Publishes a release and returns its manifest. */
    publish(version: string, archive: Buffer, key: KeyObject = privateKey): Buffer {
      const sha512 = createHash("sha512").update(archive).digest("base64");
      const manifest = Buffer.from(stringify({ version, files: [{ url: ARCHIVE, sha512, size: archive.length }] }));
      files.set(ARCHIVE, archive).set(MANIFEST, manifest);
      files.set(`${MANIFEST}.sig`, Buffer.from(sign(null, manifest, key).toString("base64")));
      return manifest;
    },
    stop() {
      server.close();
      server.closeAllConnections();
    },
  };
}
