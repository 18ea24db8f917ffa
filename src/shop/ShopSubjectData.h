#pragma once

class DataSubject;
struct CurrencyExchangeProduct;
struct Emote;
struct EmoteShopProduct;
struct ResourceOffer;

/// Publishes what the shop sells on a subject, under the tags that its tiles know.
namespace DataSubjectExtensions {
/// "Price", "PriceType", "PriceInt"; "CurrencyAmount", "CurrencyType", "CurrencyInt" and the
/// currency; "AssetKey". A product without a "BackgroundColor" keeps that of the former one.
void ParseCurrencyExchangeProduct(DataSubject& subject, const CurrencyExchangeProduct& product);
/// The same, with "OfferState" and "Claimed".
void ParseResourceOffer(DataSubject& subject, const ResourceOffer& offer);

/// What `ParseEmote` publishes, with "Price", "BaseColor" and "ImageColor".
void ParseEmoteShopProduct(DataSubject& subject, const EmoteShopProduct& product,
                           const Emote& emote);
}  // namespace DataSubjectExtensions
