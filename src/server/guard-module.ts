import {findNativeModule} from '../base/native-module';
import {installPelmorGuardNative, type PelmorGuard} from './request-signature';

/** To be called when the app starts, before its first request. */
export const installGuardModule = () => installPelmorGuardNative(findNativeModule<PelmorGuard>('PelmorGuard'));
