import { ApiBackend } from "./api-adapter";
import { type Commands, commandsOf } from "./commands";
import { BACKEND_CONFIG } from "./config";
import { BACKEND_ERROR, BackendError, toBackendError } from "./errors";
import { createFeed, type Feed, type Read } from "./feed";
import { getSessionToken } from "./oidc-auth";
import { UnavailableBackend } from "./unavailable";

export { BACKEND_CONFIG } from "./config";
export { BACKEND_ERROR, BackendError } from "./errors";
export * from "./oidc-auth";
export { UnavailableBackend };

/** The company server as the page uses it: settings, records, commands and what colleagues change. */
export type CompanyClient = ApiBackend & Commands & Feed;

interface ConnectOptions {
  read: Read;
  /** The server no longer knows the sign-in. */
  onExpired(): void;
  onTime?: (serverTime: number, asked: number) => void;
}

/** Connects for the person who is signed in. */
export async function connectApiServer({ read, onExpired, onTime }: ConnectOptions): Promise<CompanyClient> {
  if (!getSessionToken()) {
    onExpired();
    throw new BackendError(BACKEND_ERROR.AUTH_REQUIRED, {
      operation: "connect",
      message: "SIGNIN_REQUIRED",
      provider: "api",
    });
  }
  const options = { config: BACKEND_CONFIG.api, getToken: getSessionToken, onExpired, onTime };
  const api = await new ApiBackend(options).connect();
  return Object.assign(api, commandsOf(api), createFeed(api, read));
}

/** The connected client, or its stand-in while the server is out of reach. Fails only for want of a sign-in. */
export async function createBackend(options: ConnectOptions): Promise<CompanyClient | UnavailableBackend> {
  try {
    return await connectApiServer(options);
  } catch (failure) {
    const error = toBackendError(failure, {
      operation: "connect",
      provider: BACKEND_CONFIG.dataProvider,
      fallbackCode: BACKEND_ERROR.UNAVAILABLE,
    });
    if (error.code === BACKEND_ERROR.AUTH_REQUIRED) throw error;
    console.warn("[KOVARIN] backend unavailable — writes are disabled.", error.toJSON());
    return new UnavailableBackend(error);
  }
}
