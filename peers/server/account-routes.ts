import {isRecord, listOf, or, rawText, settings, text} from '../../src/base/guards';
import type {Clock} from '../clock';
import {type Account, type Accounts, type Fields, type Form, phoneKey} from './accounts';
import {type Answer, badField, type Call, DONE, ok, Refusal, type Route} from './route';

/** A driver's account, and what he keeps in it. */
export function createAccountRoutes(accounts: Accounts, clock: Clock, save: () => void): Route[] {
  /** When somebody tried a password, by number. */
  const guesses = new Map<string, number[]>();

  const register = async ({body}: Call) => {
    const form = readForm(body);
    const complaint = FORM_RULES.find(([isBroken]) => isBroken(form));
    if (complaint) throw new Refusal(400, complaint[1]);
    const session = await accounts.register(form);
    if (!session) throw new Refusal(409, 'Số điện thoại này đã được đăng ký trước đó.');
    return ok(session, 201);
  };

  const login = async ({body}: Call) => {
    const form = readForm(body);
    const [key, now] = [phoneKey(form.phone), clock.now()];
    const recent = (guesses.get(key) ?? []).filter(atMs => atMs > now - GUESSES_COUNT_MS);
    if (recent.length >= MAX_GUESSES) throw new Refusal(429, 'TOO_MANY_GUESSES');
    guesses.set(key, [...recent, now]); // Before the password is checked: many may come at once.
    const session = await accounts.login(form);
    if (!session) throw new Refusal(401, 'Số điện thoại hoặc mật khẩu chưa đúng.');
    guesses.delete(key);
    return ok(session, 201);
  };

  const upload = ({backups}: Account, {body, bytes}: Call) => {
    if (bytes > MAX_BACKUP_BYTES) throw new Refusal(413, 'Bản sao lưu quá lớn, vui lòng xoá bớt lịch sử cuốc.');
    if (!isRecord(body.settings)) throw badField('settings');
    const [version, updatedAtMs] = [(backups.at(-1)?.version ?? 0) + 1, clock.now()];
    backups.push({version, updatedAtMs, settings: body.settings});
    backups.splice(0, backups.length - MAX_BACKUPS);
    return ok({version, updatedAtMs});
  };

  /** Places are pinned without an account, too. */
  const strangers = new Map<string, Pick<Account, 'places'>>();
  const ownerOf = ({account, address}: Call) => {
    const owner = account ?? strangers.get(address) ?? {places: []};
    if (!account) strangers.set(address, owner);
    return owner;
  };

  const pin = (call: Call) => {
    const owner = ownerOf(call);
    if (!text()(call.body.id)) throw badField('id');
    owner.places = mergeBy('id', [...owner.places, call.body]);
    return ok();
  };

  const unpin = (call: Call) => {
    const owner = ownerOf(call);
    owner.places = without('id', call.id, owner.places);
    return ok();
  };

  const changing = (answer: Route[1]) => async (call: Call) => {
    const done = await answer(call);
    save();
    return done;
  };

  return [
    ['POST /api/auth/register', changing(register)],
    ['POST /api/auth/login', changing(login)],
    ['GET /api/auth/me', signedIn(({user}) => ok({user}))],
    [
      'DELETE /api/auth/account',
      changing(
        signedIn(account => {
          accounts.remove(account);
          return DONE;
        }),
      ),
    ],
    ['PUT /api/sync/settings', changing(signedIn(upload))],
    ['GET /api/sync/settings', signedIn(({backups}) => ok(backups.at(-1)))],
    ['PUT /api/groups/settings', changing(signedIn(keepGroups))],
    ['GET /api/groups/settings', signedIn(({groups}) => ok({groups}))],
    ['POST /api/blocks', changing(signedIn(block))],
    ['GET /api/blocks', signedIn(({blocks}) => ok({blocks}))],
    ['DELETE /api/blocks/', changing(signedIn(unblock))],
    ['POST /api/routing/places', changing(pin)],
    ['DELETE /api/routing/places/', changing(unpin)],
  ];
}

const GUESSES_COUNT_MS = 15 * 60_000;
const MAX_GUESSES = 5;
const MAX_BACKUP_BYTES = 600_000;
/** So that a bad upload can be undone. */
const MAX_BACKUPS = 5;

const readForm: (body: unknown) => Form = settings({
  phone: or(text(), ''),
  password: or(rawText(), ''),
  displayName: or(text(), ''),
  deviceId: or(text(), ''),
});

const FORM_RULES: [isBroken: (form: Form) => boolean, complaint: string][] = [
  [({phone}) => !phone, 'Vui lòng nhập số điện thoại.'],
  [
    ({phone}) => !/^(?:0|\+?84)[35789]\d{8}$/.test(phone),
    'Số điện thoại chưa đúng định dạng Việt Nam (10 số, bắt đầu bằng 03/05/07/08/09).',
  ],
  [({displayName}) => !displayName, 'Vui lòng nhập tên hiển thị của bạn.'],
  [({password}) => !password, 'Vui lòng nhập mật khẩu.'],
  [({password}) => password.length < 6, 'Mật khẩu cần ít nhất 6 ký tự.'],
];

const signedIn = (answer: (account: Account, call: Call) => Answer) => (call: Call) => {
  if (!call.account) throw new Refusal(401, 'SESSION_ENDED');
  return answer(call.account, call);
};

/** Of entries with one key the last, in the place of the first. */
const mergeBy = (field: string, entries: Fields[]) => [
  ...new Map(entries.map(entry => [String(entry[field]).toLowerCase(), entry])).values(),
];

const without = (field: string, key: string, entries: Fields[]) =>
  entries.filter(entry => String(entry[field]).toLowerCase() !== key.toLowerCase());

const readGroups = listOf((group: unknown) => (isRecord(group) && text()(group.groupId) ? group : undefined));

function keepGroups(account: Account, {body}: Call): Answer {
  const known = body.replaceAll === false ? account.groups : [];
  account.groups = mergeBy('groupId', [...known, ...readGroups(body.groups)]);
  return ok({count: account.groups.length, groups: account.groups});
}

function block(account: Account, {body}: Call): Answer {
  const blockedZaloId = text()(body.blockedZaloId);
  if (!blockedZaloId) throw badField('blockedZaloId');
  const {displayName, reason, createdAtMs} = body;
  const sender = {blockedZaloId, displayName, reason, createdAtMs};
  account.blocks = mergeBy('blockedZaloId', [...account.blocks, sender]);
  return ok({block: sender});
}

function unblock(account: Account, {id}: Call): Answer {
  account.blocks = without('blockedZaloId', id, account.blocks);
  return DONE;
}
