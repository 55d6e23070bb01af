import {withoutUndefined} from '../../base/without-undefined';
import {isValidGpsCoord} from '../../core/geo/geo-math';
import {firstNonEmptyString, firstNumber} from '../wire/raw-values';
import {FIELD, MESSAGE_TYPE} from '../wire/wire-names';
import {contentReader} from './content-reader';

export type ZaloLocationInfo = NonNullable<ReturnType<typeof extractLocationMetadata>>;
export type ZaloContactCard = NonNullable<ReturnType<typeof extractContactCardMetadata>>;

export const extractLocationMetadata = contentReader([MESSAGE_TYPE.location], (outer, nested) => {
  const latitudes = ['lat', FIELD.secondLatitude];
  const longitudes = ['lng', 'lon', FIELD.secondLongitude, FIELD.thirdLongitude];
  const lat = firstNumber(...nested(...latitudes), ...outer(...latitudes));
  const lng = firstNumber(...nested(...longitudes), ...outer(...longitudes));
  if (lat === undefined || lng === undefined || !isValidGpsCoord(lat, lng)) return undefined;
  const addresses = [FIELD.firstAddress, FIELD.secondAddress];
  return withoutUndefined({
    lat,
    lng,
    title: firstNonEmptyString(...outer(FIELD.title, FIELD.name), ...nested(FIELD.title, FIELD.name, FIELD.thirdTitle)),
    address: firstNonEmptyString(
      ...outer(...addresses),
      ...nested(...addresses),
      ...outer(FIELD.description),
      ...nested(FIELD.description, FIELD.secondDescription),
    ),
  });
});

export const extractContactCardMetadata = contentReader(
  [MESSAGE_TYPE.contactCard, MESSAGE_TYPE.secondContactCard, MESSAGE_TYPE.mixedCard],
  (outer, nested, msgType) => {
    const phones = [FIELD.firstPhone, FIELD.secondPhone, FIELD.thirdPhone, 'tel'];
    const uids = ['uid', FIELD.firstUserId, FIELD.secondUserId, FIELD.thirdUserId];
    const description = firstNonEmptyString(...outer(FIELD.description), ...nested(FIELD.description));
    const isPhone = description !== undefined && ZALO_CONTACT_PHONE_PATTERN.test(description);
    const phone = firstNonEmptyString(...nested(...phones), ...outer(...phones), isPhone && description);
    const uid = firstNonEmptyString(...nested(...uids), ...outer(...uids));

    if (msgType === MESSAGE_TYPE.mixedCard) {
      const action = firstNonEmptyString(...outer(FIELD.action), ...nested(FIELD.action)) ?? '';
      const names = [...nested(FIELD.contactName, FIELD.accountName), ...outer(FIELD.contactName)];
      if (!/user|contact|card/i.test(action) && ![phone, uid, ...names].some(Boolean)) return undefined;
    }
    const name = firstNonEmptyString(
      ...outer(FIELD.title, FIELD.name, FIELD.displayName, FIELD.contactName),
      ...nested(FIELD.name, FIELD.displayName, FIELD.contactName, FIELD.accountName),
      !isPhone && description,
      phone,
      uid,
    );
    return name ? withoutUndefined({name, phone, uid}) : undefined;
  },
);

const ZALO_CONTACT_PHONE_PATTERN = /^\+?\d[\d\s.-]{7,14}$/;

export function formatLocationFallbackText({lat, lng, title = '', address = ''}: ZaloLocationInfo): string {
  const [name, street] = [title.trim(), address.trim()];
  const place = name && street && !street.includes(name) ? `${name} - ${street}` : name || street;
  return `📍 Vị trí: ${place || `${lat.toFixed(5)}, ${lng.toFixed(5)}`}`;
}

export const formatContactCardFallbackText = ({name, phone}: ZaloContactCard): string =>
  `👤 Danh thiếp: ${name}${phone && phone !== name ? ` (${phone})` : ''}`;
