import { BACKEND_CONFIG } from "./config";
import { BACKEND_ERROR, BackendError, toBackendError } from "./errors";
import type { RecordServer } from "./records";

/**
 * Stands in for the client while the server is out of reach, so that the page still shows its screens. It reads
 * nothing and refuses each write.
 */
export class UnavailableBackend {
  readonly kind = "unavailable";
  readonly connected = false;
  readonly identity = null;
  readonly reason: string;
  readonly code: string;
  readonly status: number;
  readonly retryable: boolean;
  readonly error: ReturnType<BackendError["toJSON"]>;
  readonly capabilities = Object.freeze({
    collections: false,
    metadata: false,
    realtime: false,
    identity: false,
    functions: false,
    objectStorage: false,
  });

  constructor(failure?: unknown) {
    const error = toBackendError(failure, {
      operation: "connect",
      provider: BACKEND_CONFIG.dataProvider,
      fallbackCode: BACKEND_ERROR.UNAVAILABLE,
    });
    this.reason = error.userMessage;
    this.code = error.code;
    this.status = error.status;
    this.retryable = error.retryable;
    this.error = error.toJSON();
  }

  private readonly refuse = async (operation: string): Promise<never> => {
    throw new BackendError(BACKEND_ERROR.READ_ONLY, { operation, provider: BACKEND_CONFIG.dataProvider });
  };

  private readonly refuseWrite = (name: string) => this.refuse(`collection.write:${name}`);
  private readonly refuseRead = (name: string) => this.refuse(`collection.read:${name}`);

  readonly records: RecordServer = {
    listRecords: this.refuseRead,
    fetchRecord: this.refuseRead,
    createRecord: this.refuseWrite,
    updateRecord: this.refuseWrite,
    deleteRecord: this.refuseWrite,
    restoreRecord: this.refuseWrite,
  };

  getCollection = async (): Promise<null> => null;
  getMeta = async (): Promise<null> => null;
  setMeta = (key: string): Promise<never> => this.refuse(`meta.write:${key}`);
  updateTenant = (): Promise<never> => this.setMeta("tenant");
}
