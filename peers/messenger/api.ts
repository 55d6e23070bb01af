/*
 * Builds the table of routes for login, lists, profiles, stickers and page requests, with the
 * posting routes placed ahead of them. Handlers get the session with the query or fields, read the
 * shared chats and return a result, or throw a Refusal whose code tells why. Login writes a new
 * key onto the session, and the group list for the app is sealed with that key, so login has to
 * come first. Two small checks guard the signature and the number of ids before work is done.
 */
import {createHash} from 'node:crypto';
import {getSignKey} from '../../src/zalo/wire/protocol-codec';
import {asNumber, asString, parseRecord} from '../../src/zalo/wire/raw-values';
import {FIELD, OPERATION, PATH, SERVICE} from '../../src/zalo/wire/wire-names';
import type {Clock} from '../clock';
import {createPostingRoutes} from './api-posting';
import {type Chats, newKey, Refusal} from './chats';
import {quoteOf, stickerLink} from './contents';
import {addressOf} from './hosts';
import type {QrLogin} from './qr-login';
import {get, plain, type Route, sealed} from './route';

const SOCKETS = [addressOf('ws1', 'wss'), addressOf('ws2', 'wss')];
/**
 * Goes out with the login answer, as a list of hosts for each service. Group messages and the
 * group list share one host.
 */
const SERVICES = {
  [SERVICE.messages.GROUP]: [addressOf('group')],
  [SERVICE.messages.USER]: [addressOf('user')],
  [SERVICE.groupList]: [addressOf('group')],
  [SERVICE.profile]: [addressOf('profile')],
  [SERVICE.reaction]: [addressOf('reaction')],
  [SERVICE.file]: [addressOf('file')],
  [SERVICE.sticker]: [addressOf('sticker')],
};
/**
 * The limit itself still passes: 50 ids are answered, 51 are refused.
 */
const IDS_AT_ONCE = 50;

/** What can be asked of the messenger's web service. */
export const createRoutes = (chats: Chats, clock: Clock, qrLogin: QrLogin): Route[] => [
  ...createPostingRoutes(chats, clock),

  {
    ...get(
      sealed(OPERATION.login, 'wpa', PATH.loginInfo, ({session, query, fields}) => {
        // Both checks stand before the key is replaced, so a refused login leaves the session's
        // key as it was.
        checkSignature(OPERATION.login, query);
        if (fields.imei !== session.imei) throw new Refusal(-12, 'The session belongs to another device');
        // Stored on the shared session, so a second login makes the key of the first one useless.
        session.key = newKey();
        return {
          uid: session.uid,
          [FIELD.sessionKey]: session.key,
          [FIELD.websocketList]: SOCKETS,
          [FIELD.serviceMap]: SERVICES,
        };
      }),
    ),
    // The client learns session.key only from this answer, so the route needs a key that both
    // sides can work out from the query. The two values are joined without a separator, and a
    // missing one counts as the word null.
    key: ({query}) => sha256(`${query.get('zcid')}${query.get('zcid_ext')}`),
  },

  get(
    plain(OPERATION.serverInfo, 'wpa', PATH.serverInfo, ({query}) => {
      checkSignature(OPERATION.serverInfo, query);
      const settings = {[FIELD.pingInterval]: 20_000, [FIELD.rotateCodeList]: [4002]};
      return {
        data: {
          ts: clock.now(),
          [FIELD.firstSettings]: {[FIELD.nestedSettings]: {[FIELD.innermostSettings]: settings}},
          [FIELD.phonebook]: {[FIELD.phonebookVersion]: 1},
        },
      };
    }),
  ),

  // Sealed for the app's client, plain for a page, which names no version.
  {
    ...get(
      sealed(OPERATION.groupList, 'group', PATH.groupList, ({session, query}) => {
        // Handler and key test the same query field and must change together, or the shape and the
        // sealing no longer match.
        const own = chats.groupsOf(session.uid);
        return query.has(FIELD.apiVersion)
          ? {[FIELD.groupVersionMap]: Object.fromEntries(own.map(({id}) => [id, '1']))}
          : {groups: own.map(({id, name}) => ({groupId: id, groupName: name}))};
      }),
    ),
    key: ({session, query}) => (query.has(FIELD.apiVersion) ? session.key : undefined),
  },

  sealed(OPERATION.groupInformation, 'group', PATH.groupInformation, ({session, fields}) => {
    // Only the keys of the map are read, as group ids. If it yields no record, the answer is an
    // empty map.
    const wanted = checkAmount(Object.keys(parseRecord(fields.gridVerMap) ?? {}));
    // A group that the asker does not belong to is left out without a refusal.
    const known = chats.groupsOf(session.uid).filter(({id}) => wanted.includes(id));
    return {
      [FIELD.groupInformationMap]: Object.fromEntries(
        known.map(({id, name, size, members}) => {
          // A Set keeps the order of insertion, so this is whoever was put in first.
          const [creator] = members;
          // The count is the room's stated size and can exceed the list, which holds the members
          // known by name.
          const information = {
            [FIELD.groupId]: id,
            [FIELD.name]: name,
            [FIELD.memberCount]: size,
            [FIELD.creator]: creator,
            [FIELD.adminList]: [creator],
            [FIELD.firstMemberIdList]: Array.from(members, member => `${member}_0`),
          };
          return [id, information];
        }),
      ),
    };
  }),

  sealed(OPERATION.profiles, 'profile', PATH.profiles, ({fields}) => {
    const wanted = checkAmount(
      Array.isArray(fields.friend_pversion_map) ? fields.friend_pversion_map.map(id => asString(id)) : [],
    );
    return {
      [FIELD.profileMap]: Object.fromEntries(
        wanted.flatMap(versioned => {
          // An id may carry a version: 123_7 is looked up as 123, yet the profile is filed under
          // 123_7, as it was asked for.
          const person = chats.accounts.get(versioned.replace(/_.*/, ''));
          if (!person) return [];
          const {id, name, phone} = person;
          const profile = {
            [FIELD.firstUserId]: id,
            [FIELD.displayName]: name,
            [FIELD.accountName]: name,
            [FIELD.secondPhone]: phone,
          };
          // flatMap removes the outer list and leaves the pair that Object.fromEntries needs; an
          // unknown person adds nothing.
          return [[versioned, profile]];
        }),
      ),
    };
  }),

  get(
    sealed(OPERATION.stickerDetail, 'sticker', PATH.stickerDetail, ({fields}) => ({
      id: fields.sid,
      [FIELD.firstStickerImage]: stickerLink(asNumber(fields.sid), chats),
    })),
  ),

  plain('webReply', 'wpa', PATH.webReply, ({session, fields}) => {
    const [to, quoted] = [asString(fields.grid), parseRecord(fields.quote)];
    // find throws if the quoted message is gone or hidden from the asker, and then nothing is
    // posted.
    const quote = quoted && quoteOf(chats.find(session.uid, to, asString(quoted.msgId)), chats);
    chats.post({from: session.uid, to, content: asString(fields.message), ...(quote && {quote})});
    return {error_code: 0};
  }),

  plain('qrGenerate', 'id', PATH.qrGenerate, () => qrLogin.generate()),
  get(plain('qrPoll', 'id', PATH.qrPoll, ({query}) => qrLogin.poll(query.get('token')))),
];

function checkSignature(operation: string, query: URLSearchParams) {
  // These four are kept out of what is signed; the remaining query fields all go in. A name given
  // twice counts with its last value.
  const {signkey, nretry, [FIELD.apiVersion]: version, [FIELD.apiType]: type, ...signed} = Object.fromEntries(query);
  if (signkey !== getSignKey(operation, signed)) throw new Refusal(112, 'Wrong signature');
}

function checkAmount(ids: string[]) {
  if (ids.length > IDS_AT_ONCE) throw new Refusal(114, 'Too many at once');
  return ids;
}

const sha256 = (text: string) => createHash('sha256').update(text).digest('base64');
