import {type BroadcastSession, isSameRide} from '../../model/broadcast/broadcast-session';
import type {BroadcastDeps} from './broadcast-tools';
import type {Quoted, Said} from './group-talk';
import {CLOCKS_APART_MS, type Delivery} from './posting';

/** A dispatcher has so many for the next morning. */
const KEPT_RIDES = 30;

/** In one group. All ids and times are the messenger's. */
type Post = Delivery['reached'][number] & Pick<Delivery, 'leftAtMs'>;

interface PassedRide {
  /** As the last broadcast has sent it. */
  ride: BroadcastSession;
  /** What the groups read. */
  text: string;
  /** When it first went out, by the phone's clock. */
  sinceMs: number;
  posts: readonly Post[];
  /** False: nobody takes it any more. Its posts still stand in the groups. */
  isOpen: boolean;
}

export type PassedRides = ReturnType<typeof createPassedRides>;

/** Knows what the driver has passed on, and which groups have it. */
export function createPassedRides({rides, zalo}: BroadcastDeps) {
  let passed: readonly PassedRide[] = [];

  /** The rides that a group has read by then, the last one first. */
  const listIn = (groupId: string, atMs = Infinity) =>
    passed
      .flatMap(one => {
        const last = one.posts.findLast(({threadId, leftAtMs}) => threadId === groupId && leftAtMs <= atMs);
        return last ? [{...one, postedAtMs: last.leftAtMs}] : [];
      })
      .sort((a, b) => b.postedAtMs - a.postedAtMs);

  const isAmong = (groupId: string, postIds: readonly string[]) => (post: Post) =>
    post.threadId === groupId && post.ids.some(id => id && postIds.includes(id));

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
    keepPosts(ride: BroadcastSession, {reached, leftAtMs}: Pick<Delivery, 'reached' | 'leftAtMs'>) {
      const text = ride.broadcastText;
      const known = passed.find(one => one.text === text && (!one.isOpen || isSameRide(one.ride, ride)));
      if (known?.isOpen && reached.length === 0) return; // It is only about to go out again, and may not get there.
      for (const words of [text, ride.originalText]) rides.notePassedOn(words);
      const posts = [...(known?.posts ?? []), ...reached.map(post => ({...post, leftAtMs}))];
      const next = {ride, text, sinceMs: known?.sinceMs ?? ride.startedAtMs, posts, isOpen: true};
      passed = [next, ...passed.filter(one => one !== known)].slice(0, KEPT_RIDES);
    },
    /** On a poor line a group may tell of a post long after the app has given it up. */
    hearOwn(threadId: string, {ids, text, timestampMs: leftAtMs}: Said) {
      const sentAtMs = zalo.phoneTimeOf(leftAtMs) + CLOCKS_APART_MS;
      const isPostOf = (one: PassedRide) =>
        one.text === text && one.sinceMs < sentAtMs && !one.posts.some(isAmong(threadId, ids));
      passed = passed.map(one => (isPostOf(one) ? {...one, posts: [...one.posts, {threadId, ids, leftAtMs}]} : one));
    },
    /** The driver has deleted it. The group has the ride as long as another post of it stands there. */
    dropPost(groupId: string, postIds: readonly string[]) {
      const isDropped = isAmong(groupId, postIds);
      passed = passed.map(one => ({...one, posts: one.posts.filter(post => !isDropped(post))}));
    },
    /** Opens or closes all posts of the ride, also those at its old price: below a closed one an "ok" takes nothing. */
    setOpen(ride: BroadcastSession, isOpen: boolean) {
      passed = passed.map(one => (isSameRide(one.ride, ride) ? {...one, isOpen} : one));
    },

    listIn,
    findQuoted: (groupId: string, {globalMsgId, cliMsgId}: Quoted) =>
      passed.find(({posts}) => posts.some(isAmong(groupId, [globalMsgId, cliMsgId]))),
    listRides: () => passed.map(({ride}) => ride),
    /** Those that some group has read since, be they open or not. */
    listSince: (sinceMs: number) =>
      passed.filter(({posts}) => posts.some(({leftAtMs}) => leftAtMs > sinceMs)).map(({ride}) => ride),
    /** The rides that can be taken, the last one first, each at its last price. Of a member: those that he has read. */
    listOpen(memberId?: string) {
      const isRead = ({posts}: PassedRide) =>
        memberId === undefined ? posts.length > 0 : isMember(groupsOf(posts), memberId) === true;
      const open = passed.filter(one => one.isOpen && isRead(one)).map(({ride}) => ride);
      return open.filter((ride, index) => !open.slice(0, index).some(newer => isSameRide(newer, ride)));
    },
    isMember,
    /** All groups that have the ride, be it at an earlier price. */
    reachedGroupIds: (ride: BroadcastSession) => [
      ...new Set(passed.flatMap(one => (isSameRide(one.ride, ride) ? groupsOf(one.posts) : []))),
    ],
    /** By its words, too: of some posts the messenger never gave the id. */
    isPost: (groupId: string, {ids, text}: {ids: readonly string[]; text: string}) =>
      passed.some(one => one.text === text || one.posts.some(isAmong(groupId, ids))),
  };
}

const groupsOf = (posts: readonly Post[]) => posts.map(({threadId}) => threadId);
