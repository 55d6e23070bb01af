import {uniqueTerms} from './unique-terms';

/** Places that a driver treats as one area. */
export interface LocationCluster {
  id: string;
  name: string;
  /** As a driver writes them. */
  terms: string[];
}

export const DEFAULT_VN_LOCATION_CLUSTERS: readonly LocationCluster[] = [
  cluster(
    'cluster-west-hn',
    'Tây Hà Nội',
    'Cầu Giấy, Mỹ Đình, Nam Từ Liêm, Bắc Từ Liêm, Thanh Xuân, Hà Đông, Smart City, Keangnam, Trung Hòa',
  ),
  cluster('cluster-east-hn', 'Đông Hà Nội', 'Long Biên, Gia Lâm, Ocean Park, Ecopark, Cổ Linh, Trâu Quỳ, Sài Đồng'),
  cluster('cluster-noibai', 'Nội Bài & lân cận', 'Nội Bài, Sóc Sơn, Đông Anh, Mê Linh, KCN Quang Minh, KCN Thăng Long'),
  cluster(
    'cluster-bacninh-kcn',
    'KCN Bắc Ninh',
    'Từ Sơn, Yên Phong, Samsung Yên Phong, Quế Võ, Tiên Du, VSIP Bắc Ninh, TP Bắc Ninh',
  ),
  cluster(
    'cluster-east-hcm',
    'Khu Đông TP.HCM',
    'Thủ Đức, Quận 2, Quận 9, Thảo Điền, An Phú, Vinhomes Grand Park, Khu Công Nghệ Cao',
  ),
  cluster('cluster-tsn', 'Tân Sơn Nhất & lân cận', 'Tân Sơn Nhất, Tân Bình, Phú Nhuận, Gò Vấp, Bình Thạnh, Cộng Hòa'),
];

/** A driver without clusters of his own has the built-in ones: with an empty list his filters would have none. */
export const clustersOf = (own: readonly LocationCluster[] = []): readonly LocationCluster[] =>
  own.length > 0 ? own : DEFAULT_VN_LOCATION_CLUSTERS;

/** The terms of the clusters in the order asked for; of terms with one ride form only the first. */
export function resolveLocationClusterTerms(
  clusterIds: readonly string[] = [],
  clusters = DEFAULT_VN_LOCATION_CLUSTERS,
): string[] {
  const ids = clusterIds.map(id => id.trim()).filter(id => id !== '');
  return uniqueTerms(ids.flatMap(id => clusters.find(known => known.id.trim() === id)?.terms ?? []));
}

function cluster(id: string, name: string, terms: string): LocationCluster {
  return {id, name, terms: terms.split(', ')};
}
