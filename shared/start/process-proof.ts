import { createHmac, randomBytes, timingSafeEqual } from "node:crypto";
import { once } from "node:events";
import { type AddressInfo, connect, createServer, type Socket } from "node:net";
import { z } from "zod";

/** The port at which a process proves that it knows the secret, without revealing it. */
export const processProof = z.object({ port: z.number(), secret: z.string() });

export type ProcessProof = z.infer<typeof processProof>;

const CHALLENGE = /^[\da-f]{64}$/;
const CHALLENGE_LENGTH = 64;
const TIMEOUT_MS = 2000;

/** Starts to answer the challenges of other processes, until `withdraw` is called or this process ends. */
export async function offerProof(): Promise<{ readonly proof: ProcessProof; readonly withdraw: () => void }> {
  const secret = randomBytes(32).toString("hex");
  const server = createServer((socket) => {
    readText(socket, CHALLENGE_LENGTH).then(
      (challenge) => (CHALLENGE.test(challenge) ? socket.end(signChallenge(challenge, secret)) : socket.destroy()),
      () => socket.destroy(),
    );
  });
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  server.unref();
  return { proof: { port: (server.address() as AddressInfo).port, secret }, withdraw: () => server.close() };
}

/**
 * Checks whether the process at the port knows the secret. "silent" means that something accepts the connection but
 * does not answer in time.
 */
export async function testProof({ port, secret }: ProcessProof): Promise<"alive" | "silent" | "gone"> {
  const challenge = randomBytes(CHALLENGE_LENGTH / 2).toString("hex");
  const expected = signChallenge(challenge, secret);
  const socket = connect({ port, host: "127.0.0.1" });
  try {
    socket.write(challenge);
    const answer = await readText(socket, expected.length);
    return timingSafeEqual(Buffer.from(answer), Buffer.from(expected)) ? "alive" : "gone";
  } catch (error) {
    return error instanceof SilenceError ? "silent" : "gone";
  } finally {
    socket.destroy();
  }
}

class SilenceError extends Error {}

function signChallenge(challenge: string, secret: string): string {
  return createHmac("sha256", secret).update(challenge).digest("hex");
}

/** Resolves to the first `length` characters that the socket receives. */
function readText(socket: Socket, length: number): Promise<string> {
  return new Promise((resolve, reject) => {
    let text = "";
    socket.setEncoding("latin1");
    socket.setTimeout(TIMEOUT_MS, () => reject(new SilenceError()));
    socket.on("data", (part) => {
      text += part;
      if (text.length >= length) resolve(text.slice(0, length));
    });
    socket.on("error", reject);
    socket.on("close", () => reject(new Error("The connection was closed")));
  });
}
