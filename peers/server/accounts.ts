import {createHash, randomBytes, randomUUID, scrypt, timingSafeEqual} from 'node:crypto';

export interface Account {
  user: {id: string; phone: string; displayName: string; activeDeviceId: string; sessionVersion: number};
  salt: string;
  hash: string;
  /** SHA-256 of the one token that is valid now: the token itself is nowhere kept. */
  token?: string;
  /** The newest last. */
  backups: Backup[];
  groups: Fields[];
  blocks: Fields[];
  places: Fields[];
}

export interface Backup {
  version: number;
  updatedAtMs: number;
  settings: Fields;
}
export type Fields = Record<string, unknown>;

export type Accounts = ReturnType<typeof createAccounts>;

export function createAccounts(accounts = new Map<string, Account>()) {
  const nobody = {salt: randomBytes(16).toString('hex'), hash: randomBytes(32).toString('hex')};

  /** A new login ends every earlier one. */
  const open = (account: Account, deviceId: string) => {
    const kickedPreviousDevice = account.token !== undefined && account.user.activeDeviceId !== deviceId;
    const token = randomBytes(32).toString('base64url');
    account.token = digest(token);
    account.user = {...account.user, activeDeviceId: deviceId, sessionVersion: account.user.sessionVersion + 1};
    return {token, user: account.user, kickedPreviousDevice};
  };

  return {
    /** Undefined: somebody has the number already. */
    async register({phone, password, displayName, deviceId}: Form) {
      const key = phoneKey(phone);
      const salt = randomBytes(16).toString('hex');
      const hash = (await derive(password, salt)).toString('hex');
      if (accounts.has(key)) return undefined;
      const user = {id: randomUUID(), phone: key, displayName, activeDeviceId: '', sessionVersion: 0};
      const account = {user, salt, hash, backups: [], groups: [], blocks: [], places: []};
      accounts.set(key, account);
      return open(account, deviceId);
    },
    /** Works as long for an unknown number as for a wrong password. */
    async login({phone, password, deviceId}: Form) {
      const account = accounts.get(phoneKey(phone));
      const {salt, hash} = account ?? nobody;
      const right = timingSafeEqual(await derive(password, salt), Buffer.from(hash, 'hex'));
      return account && right ? open(account, deviceId) : undefined;
    },
    /** Whose request this is. */
    holder(authorization: string) {
      const token = digest(authorization.replace(/^Bearer /, ''));
      return [...accounts.values()].find(account => account.token === token);
    },
    remove: (account: Account) => accounts.delete(account.user.phone),
  };
}

export interface Form {
  phone: string;
  password: string;
  displayName: string;
  deviceId: string;
}

/** One account however the number is written: 0912…, 84912…, +84912…. */
export const phoneKey = (phone: string) => phone.replace(/^\+?84/, '0');

const digest = (token: string) => createHash('sha256').update(token).digest('hex');

const derive = (password: string, salt: string) =>
  new Promise<Buffer>((resolve, reject) =>
    scrypt(password.normalize('NFC'), salt, 32, (error, key) => (error ? reject(error) : resolve(key))),
  );
