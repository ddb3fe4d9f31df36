#include "shop/purchase/Products.h"

#include <gtest/gtest.h>

using namespace InAppPurchase;

namespace {

InAppProductVantrelInfo Info(std::string identifier, double price = 0.99) {
    return {.Identifier = std::move(identifier),
            .Title = "configured",
            .Price = price,
            .CurrencyCode = "USD",
            .FormattedPrice = "$0.99",
            .Amount = 5};
}

ProductStoreInfo StoreInfo(std::string identifier, std::string price = "1.50") {
    return {.ProductIdentifier = InAppProductVantrelInfo::FullIdentifier(identifier),
            .Title = "of the store",
            .Price = std::move(price),
            .CurrencyCode = "EUR",
            .FormattedPrice = ""};
}

std::vector<std::string> Names(const std::vector<std::shared_ptr<const InAppProduct>>& products) {
    std::vector<std::string> names;
    for (const auto& product : products) names.push_back(product->VantrelInfo.Identifier);
    return names;
}

}  // namespace

TEST(Products, NamesThemAsTheStoreDoes) {
    EXPECT_EQ(GetIdentifierPrefix("com.vantrelgames.dabbleroo", "google"), "com.vantrelgames.dabbleroo.iap.");
    EXPECT_EQ(GetIdentifierPrefix("com.vantrelgames.dabbleroo.google", "google"), "com.vantrelgames.dabbleroo.iap.");
    EXPECT_EQ(GetIdentifierPrefix("com.vantrelgames.playgoogle", "google"), "com.vantrelgames.iap.");
    EXPECT_EQ(GetIdentifierPrefix("com.vantrelgames.google", ""), "com.vantrelgames.google.iap.");
    EXPECT_EQ(InAppProductVantrelInfo::FullIdentifier(""), "");
}

TEST(Products, AreForSaleOnceTheStoreHasThem) {
    Products products;
    int updates = 0;
    products.StoreProductsUpdated.SubscribeForever([&] { ++updates; });
    products.UpdateFromConfig({{Info("z"), Info("a"), Info("gone")}});
    const std::string z = InAppProductVantrelInfo::FullIdentifier("z");
    EXPECT_EQ(products.GetProductFromIdentifier(z), nullptr);
    products.UpdateFromStoreInfo({StoreInfo("unknown")});
    EXPECT_FALSE(products.HasStoreReadyProducts() || updates);

    products.UpdateFromStoreInfo({StoreInfo("a"), StoreInfo("z", "1,50 EUR"), StoreInfo("gone")});
    EXPECT_EQ(updates, 1);
    const auto product = products.GetProductFromIdentifier(z);
    ASSERT_TRUE(product);
    EXPECT_EQ(product->Title(), "of the store");
    EXPECT_EQ(product->FormattedPrice(), "$0.99") << "the store has left it out";
    EXPECT_EQ(product->GetCurrencyCode(), "EUR");
    EXPECT_EQ(product->GetParsedLocalPrice(), 0);

    // The new configuration keeps the same objects, in its own order. The store isn't asked for products that it leaves
    // out.
    InAppProductVantrelInfo onSale = Info("z", 4.99);
    onSale.OnSale = {.Amount = 9, .PercentageOff = 20};
    products.UpdateFromConfig({{Info("new"), onSale, Info("a")}});
    EXPECT_EQ(Names(products.GetConfigDefinedProducts()), (std::vector<std::string>{"new", "z", "a"}));
    EXPECT_EQ(product->Amount(), 9);
    EXPECT_EQ(product->GetIntConvertedVantrelInfoPrice(), 499);
    products.UpdateFromConfig({});
    EXPECT_EQ(products.GetConfigDefinedProducts().size(), 3u);
    EXPECT_TRUE(products.GetProductFromIdentifier(InAppProductVantrelInfo::FullIdentifier("gone")));
    products.UpdateFromStoreInfo({StoreInfo("a")});
    EXPECT_FALSE(products.GetProductFromIdentifier(z) ||
                 products.GetProductFromIdentifier(InAppProductVantrelInfo::FullIdentifier("gone")));
}

TEST(Products, CutPricesOff) {
    for (const auto& [price, hundredths] :
         {std::pair{0.99, 99}, {4.99, 499}, {19.99, 1998}, {0.29, 28}, {1e300, 1000000000}})
        EXPECT_EQ(InAppProduct(Info("a", price)).GetIntConvertedVantrelInfoPrice(), hundredths) << price;
}
