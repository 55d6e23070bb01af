import {attempt} from '../../base/attempt';
import type {RideListenerAdapter} from '../../device/ride-listener';
import {createMemoryKeyValueBackend, type KeyValueBackend} from '../../store/key-value';

/**
 * The phone's own storage; memory where it lacks any of the three operations, never a mixture. A write that fails is
 * told like one that is refused, while a read that fails must not pass for an empty phone.
 */
export const createPhoneStorage = ({kvGet, kvSet, kvRemove}: Partial<RideListenerAdapter>): KeyValueBackend =>
  kvGet && kvSet && kvRemove
    ? {
        get: kvGet,
        set: (key, value) => attempt(() => kvSet(key, value), false),
        remove: key => attempt(() => kvRemove(key), false),
      }
    : createMemoryKeyValueBackend();
