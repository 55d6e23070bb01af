import {type BroadcastSession, isSameRide} from '../../model/broadcast/broadcast-session';
import type {BroadcastDeps} from './broadcast-tools';
import type {Quoted} from './group-talk';
import type {Delivery} from './posting';

/** A dispatcher has so many for the next morning. */
const KEPT_RIDES = 30;

/** What was posted in one group. All ids and times are the messenger's. */
interface Posts {
  ids: ReadonlySet<string>;
  leftAtMs: readonly number[];
}

interface PassedRide {
  /** As the last broadcast has sent it. */
  ride: BroadcastSession;
  /** What the groups read. */
  text: string;
  byGroup: ReadonlyMap<string, Posts>;
  /** False: nobody takes it any more. Its posts still stand in the groups. */
  isOpen: boolean;
}

/** As one group has it. */
type Posted = PassedRide & Posts & {postedAtMs: number};

export type PassedRides = ReturnType<typeof createPassedRides>;

/** Knows what the driver has passed on, and which groups have it. */
export function createPassedRides({rides, zalo}: BroadcastDeps) {
  let passed: readonly PassedRide[] = [];

  /** The rides that a group has read by then, the last one first. */
  const listIn = (groupId: string, atMs = Infinity): Posted[] =>
    passed
      .flatMap(one => {
        const posts = one.byGroup.get(groupId);
        const postedAtMs = posts?.leftAtMs.findLast(leftAtMs => leftAtMs <= atMs);
        return posts && postedAtMs !== undefined ? [{...one, ...posts, postedAtMs}] : [];
      })
      .sort((a, b) => b.postedAtMs - a.postedAtMs);

  /** Whether somebody is in one of the groups. Undefined: the list of members is not whole, as it lacks the driver. */
  function isMember(groupIds: Iterable<string>, id: string): boolean | undefined {
    const [client, ownId = ''] = [zalo.client(), zalo.ownId()];
    const isThere = (groupId: string) =>
      client?.isGroupMember(groupId, ownId) ? client.isGroupMember(groupId, id) : undefined;
    const answers = Array.from(groupIds, isThere);
    return answers.includes(true) || (answers.includes(undefined) ? undefined : false);
  }

  return {
    forgetRides() {
      passed = [];
    },
    /** Notes new posts beside the old ones: an "ok" below the first post also takes a ride that was sent twice. */
    keepPosts(ride: BroadcastSession, {message: text, reached, leftAtMs}: Delivery) {
      const known = passed.find(one => one.text === text && (!one.isOpen || isSameRide(one.ride, ride)));
      if (!known) rides.notePassedOn(text);
      const byGroup = new Map(known?.byGroup);
      for (const {threadId, ids} of reached) {
        const {ids: oldIds = [], leftAtMs: before = []} = byGroup.get(threadId) ?? {};
        byGroup.set(threadId, {ids: new Set([...oldIds, ...ids]), leftAtMs: [...before, leftAtMs]});
      }
      passed = [{ride, text, byGroup, isOpen: true}, ...passed.filter(one => one !== known)].slice(0, KEPT_RIDES);
    },
    /** Opens or closes all posts of the ride, also those at its old price: below a closed one an "ok" takes nothing. */
    setOpen(ride: BroadcastSession, isOpen: boolean) {
      passed = passed.map(one => (isSameRide(one.ride, ride) ? {...one, isOpen} : one));
    },

    listIn,
    findQuoted: (groupId: string, {globalMsgId, cliMsgId}: Quoted) =>
      listIn(groupId).find(({ids}) => ids.has(globalMsgId) || ids.has(cliMsgId)),
    listRides: () => passed.map(({ride}) => ride),
    /** The rides that can be taken, the last one first, each at its last price. Of a member: those that he has read. */
    listOpen(memberId?: string) {
      const isRead = ({byGroup}: PassedRide) => memberId === undefined || isMember(byGroup.keys(), memberId) === true;
      const open = passed.filter(one => one.isOpen && isRead(one)).map(({ride}) => ride);
      return open.filter((ride, index) => !open.slice(0, index).some(newer => isSameRide(newer, ride)));
    },
    isMember,
    /** All groups that have the ride, be it at an earlier price. */
    reachedGroupIds: (ride: BroadcastSession) => [
      ...new Set(passed.flatMap(one => (isSameRide(one.ride, ride) ? [...one.byGroup.keys()] : []))),
    ],
    /** By its words, too: of some posts the messenger never gave the id. */
    isPost: (groupId: string, {ids, text}: {ids: readonly string[]; text: string}) =>
      passed.some(one => one.text === text) || listIn(groupId).some(post => ids.some(id => post.ids.has(id))),
  };
}
