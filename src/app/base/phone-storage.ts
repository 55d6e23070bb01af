import type {RideListenerAdapter} from '../../device/ride-listener';
import {createMemoryKeyValueBackend, type KeyValueBackend} from '../../store/key-value';

/** The phone's own storage; memory where it lacks any of the three operations, never a mixture. */
export const createPhoneStorage = ({kvGet, kvSet, kvRemove}: Partial<RideListenerAdapter>): KeyValueBackend =>
  kvGet && kvSet && kvRemove ? {get: kvGet, set: kvSet, remove: kvRemove} : createMemoryKeyValueBackend();
